/*
 * Lets a component re-render only when the resolved wide index itself changes.
 */
import { resolvedWide } from './multicamState.ts';
import { useMulticam } from './useMulticam.ts';

export const useResolvedWide = (): number => useMulticam(resolvedWide);
