import { withKey } from '../../lib/keys/shortcutLabels.ts';
import { Button } from '../controls/Button.tsx';
import { IconMinus, IconPlus } from '../controls/Icons.tsx';
import type { TimelineZoom } from './useTimelineZoom.ts';

/** `idle` says why there is nothing to zoom. */
export function ZoomControls({
  zoomed,
  zoomIn,
  zoomOut,
  reset,
  idle,
}: TimelineZoom & { idle: string | null }) {
  const whole = idle ?? (zoomed ? null : 'Already showing the whole recording');
  const acting = (title: string, refusal: string | null, onClick: () => void) =>
    refusal ? { title: refusal, 'aria-disabled': true } : { title, onClick };
  return (
    <>
      <Button look="icon" aria-label="Zoom out" {...acting(withKey('Zoom out', 'zoom-out'), whole, zoomOut)}>
        <IconMinus size={12} />
      </Button>
      <Button look="icon" aria-label="Zoom in" {...acting(withKey('Zoom in', 'zoom-in'), idle, zoomIn)}>
        <IconPlus size={12} />
      </Button>
      <Button look="link" {...acting(withKey('Fit the whole recording on screen', 'zoom-fit'), whole, reset)}>
        Fit
      </Button>
    </>
  );
}
