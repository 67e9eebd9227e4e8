import { toneMapping } from '../../shared/media/toneMapping.ts';

/** ffmpeg's filters that give a picture the colours of a JPEG, which always means BT.601; quick once it is small. */
export const jpegColours = (hdr: string | undefined): string[] => [
  ...toneMapping(hdr),
  'scale=out_color_matrix=bt601',
];
