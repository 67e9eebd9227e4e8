/*
 * Offers the zoom buttons of the toolbar, which call straight into the zoom state they are given.
 */
import { withKey } from '../../lib/keys/shortcutLabels.ts';
import { Button } from '../controls/Button.tsx';
import { IconMinus, IconPlus } from '../controls/Icons.tsx';
import type { TimelineZoom } from './useTimelineZoom.ts';

/**
 * "Fit" is marked with `aria-disabled` and loses its click handler, rather than being `disabled`:
 * it can still take focus, and its tooltip can say that the whole recording is already in view.
 */
export const ZoomControls = ({ zoomed, zoomIn, zoomOut, reset }: TimelineZoom) => (
  <>
    <Button
      look="icon"
      data-steps
      aria-label="Zoom out"
      title={withKey('Zoom out', 'zoom-out')}
      onClick={zoomOut}
    >
      <IconMinus size={12} />
    </Button>
    <Button
      look="icon"
      data-steps
      aria-label="Zoom in"
      title={withKey('Zoom in', 'zoom-in')}
      onClick={zoomIn}
    >
      <IconPlus size={12} />
    </Button>
    <Button
      look="link"
      aria-disabled={!zoomed || undefined}
      title={
        zoomed
          ? withKey('Fit the whole recording on screen', 'zoom-fit')
          : 'Already showing the whole recording'
      }
      onClick={zoomed ? reset : undefined}
    >
      Fit
    </Button>
  </>
);
