/** The modes whose framing can be edited. */
export type LayoutMode = 'clips' | 'street';

export const STREET_LAYOUT_PREFIX = 'street:';

/** The key of a highlight's framing preview and framing document. */
export const clipsReframeKey = (hash: string, highlightId: string): string => `clips:${hash}:${highlightId}`;

export const streetLayoutKey = (sourceId: string): string => STREET_LAYOUT_PREFIX + sourceId;

export const layoutKeyMode = (key: string): LayoutMode =>
  key.startsWith(STREET_LAYOUT_PREFIX) ? 'street' : 'clips';

export const layoutDomainIdFor = (key: string): string => `${layoutKeyMode(key)}-layout`;
