export const randomTrack = (tracks: readonly string[], random = Math.random): string | null =>
  tracks[Math.floor(random() * tracks.length)] ?? null;
