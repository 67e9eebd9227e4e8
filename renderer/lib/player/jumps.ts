import type { Span } from '../../../shared/records/time.ts';
import type { PlayJump } from '../pieces/following.ts';
import { SEAM_SEC } from '../pieces/masterTime.ts';

/** A stretch of element time to skip; plain cuts carry no kind. */
export type JumpSpan = Span & Partial<Pick<PlayJump, 'kind' | 'to'>>;

interface JumpPlan {
  /** Where playing stops, or infinite. */
  endAt: number;
  joins: readonly (JumpSpan & { to: number })[];
  cuts: readonly JumpSpan[];
}

interface GuardJump {
  to: number;
  kind?: PlayJump['kind'];
  /** False when the element gets there by itself, or stays where it is. */
  seek: boolean;
}

const isJoin = (span: JumpSpan): span is JumpSpan & { to: number } => span.to !== undefined;

export function splitJumps(spans: readonly JumpSpan[]): JumpPlan {
  const endAt = Math.min(...spans.filter((span) => span.kind === 'end').map((span) => span.start));
  return {
    endAt,
    joins: spans.filter(isJoin),
    cuts: spans.filter((span) => !isJoin(span) && span.kind !== 'end' && span.start < endAt),
  };
}

const holds = (span: Span, sec: number): boolean => span.start <= sec && sec < span.end;

/** Where playing lands behind the chain of spans that begins at a time; null when none holds it. */
function skipTarget(sec: number, spans: readonly Span[]): number | null {
  let landing = sec;
  for (const _ of spans) {
    const next = spans.find((span) => holds(span, landing));
    if (!next) break;
    landing = next.end;
  }
  return landing === sec ? null : landing;
}

/** Where an element that plays at `sec` must go, or null. */
export function jumpFrom(sec: number, plan: JumpPlan, lookahead: number): GuardJump | null {
  if (sec >= plan.endAt) return { to: plan.endAt, kind: 'end', seek: false };
  const isAhead = (span: Span) => sec < span.start && span.start <= sec + lookahead;

  for (const join of plan.joins) {
    const kind = join.kind ?? 'join';
    // The next piece follows without a gap, so no seek is needed; the owner is only notified.
    if (Math.abs(join.to - join.start) <= SEAM_SEC) {
      if (holds(join, sec)) return { to: sec, kind, seek: false };
    } else if (holds(join, sec) || isAhead(join)) return { to: join.to, kind, seek: true };
  }

  const cut = plan.cuts.find((span) => holds(span, sec)) ?? plan.cuts.find(isAhead);
  const to = cut && skipTarget(Math.max(sec, cut.start), plan.cuts);
  return cut && to != null ? { to, ...(cut.kind && { kind: cut.kind }), seek: true } : null;
}
