interface PixelRect {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Where a video shows inside an element that fits it whole and centred; the whole element while a size is unknown. */
export function contentRect(
  elementWidth: number,
  elementHeight: number,
  videoWidth: number,
  videoHeight: number,
): PixelRect {
  if (!(elementWidth && elementHeight && videoWidth && videoHeight))
    return { left: 0, top: 0, width: elementWidth, height: elementHeight };
  const scale = Math.min(elementWidth / videoWidth, elementHeight / videoHeight);
  const width = videoWidth * scale;
  const height = videoHeight * scale;
  return { left: (elementWidth - width) / 2, top: (elementHeight - height) / 2, width, height };
}
