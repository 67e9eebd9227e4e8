import { title0 } from '../../../shared/looks/defaultLooks.ts';
import { lookOf, titleLookExtras } from '../../../shared/looks/lookOf.ts';
import type { CaptionLook, TitleLook } from '../../../shared/records/looks.ts';

/** The title in another look: its content stays, and so does its place unless `placement` is asked. */
export function titleWithLook(current: TitleLook, look: Partial<TitleLook>, placement = false): TitleLook {
  const { enabled, text, mode, intensity } = current;
  return {
    ...(lookOf({ ...title0(), ...look }) as Omit<TitleLook, 'position'>),
    ...titleLookExtras(look),
    enabled,
    text,
    mode,
    intensity,
    position: (placement && look.position) || current.position,
  };
}

/** The caption in another look: whether it shows stays, and so does its place unless `placement` is asked. */
export function captionWithLook(current: CaptionLook, look: CaptionLook, placement = false): CaptionLook {
  const { enabled: _, ...rest } = look;
  return {
    ...rest,
    position: (placement && look.position) || current.position,
    ...('enabled' in current && { enabled: current.enabled }),
  };
}
