import { type FocusEvent, useEffect, useState } from 'react';

const CARD_REPLAY_MS = 1500;

/** Stops the card that is playing. */
let stopPlayingCard: (() => void) | null = null;

/** Makes `stop` the one playing card's. Returns the function that gives the place up again. */
function claimCard(stop: () => void): () => void {
  stopPlayingCard?.();
  stopPlayingCard = stop;
  return () => {
    if (stopPlayingCard === stop) stopPlayingCard = null;
  };
}

const prefersReducedMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** A card plays under the pointer and with keyboard focus; `replay` counts up each time it should start over. */
export function useCardPlayback() {
  const [hovered, setHovered] = useState(false);
  const [focused, setFocused] = useState(false);
  const [replay, setReplay] = useState(0);
  const playing = hovered || focused;
  useEffect(() => {
    if (!playing) return;
    const release = claimCard(() => {
      setHovered(false);
      setFocused(false);
    });
    const timer = setInterval(() => setReplay((count) => count + 1), CARD_REPLAY_MS);
    return () => {
      clearInterval(timer);
      release();
    };
  }, [playing]);
  const handlers = {
    onPointerEnter: () => setHovered(!prefersReducedMotion()),
    onPointerLeave: () => setHovered(false),
    onFocus: ({ target }: FocusEvent) =>
      setFocused(target.matches(':focus-visible') && !prefersReducedMotion()),
    onBlur: () => setFocused(false),
  };
  return { playing, replay, handlers };
}
