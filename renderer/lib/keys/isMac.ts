const platformText = (): string => {
  const { platform = '', userAgent = '' } = globalThis.navigator ?? {};
  return platform || userAgent;
};

/** Decided once, when the page loads. */
export const isMac: boolean = /mac/i.test(platformText());
