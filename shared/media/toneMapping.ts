const HDR_TRANSFERS: readonly unknown[] = ['smpte2084', 'arib-std-b67'];

export const isHdr = (transfer: unknown): transfer is string => HDR_TRANSFERS.includes(transfer);

/**
 * ffmpeg's filters from HDR to BT.709, limited range and 8 bits; none for other pictures. Whatever shows a recording uses
 * them: a browser shows HDR pale or dark, and people would brighten what their export shows as it was filmed.
 */
export const toneMapping = (transfer: string | undefined, matrix = '2020_ncl'): string[] =>
  isHdr(transfer)
    ? [
        `zscale=min=${matrix}:tin=${transfer}:pin=2020:t=linear:npl=203:p=709:m=gbr`,
        'format=gbrpf32le',
        'tonemap=mobius:param=0.5:desat=0:peak=5',
        'zscale=tin=linear:t=709:m=709:r=limited',
        'format=yuv420p',
      ]
    : [];
