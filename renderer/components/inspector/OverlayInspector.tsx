import type { KeyboardEvent } from 'react';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { isTypingTarget } from '../../lib/keys/ignoredKeys.ts';
import { withKey } from '../../lib/keys/shortcutLabels.ts';
import {
  type OverlayElement,
  removeTooltip,
  restoreName,
  titleContentFor,
} from '../../lib/stage/overlayElements.ts';
import { removeOverlay } from '../../store/stage/overlayEdits.ts';
import { Button } from '../controls/Button.tsx';
import { IconTrash } from '../controls/Icons.tsx';
import { Panel } from '../style/StylePanel.tsx';
import { CaptionSettings } from './CaptionSettings.tsx';
import styles from './Inspector.module.css';
import { TitleSettings } from './TitleSettings.tsx';
import { WatermarkSettings } from './WatermarkSettings.tsx';

/** The first Escape only leaves a text field; the next one reaches the page and closes the inspector. */
function leaveFieldOnEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || event.defaultPrevented || !isTypingTarget(event.target)) return;
  event.preventDefault();
  (event.target as HTMLElement).blur();
}

interface OverlayInspectorProps {
  el: OverlayElement;
  mode: ProjectMode;
  onEditQuestion?: (() => void) | undefined;
}

/** The settings of the overlay that is selected on the stage, and the button that removes it. */
export const OverlayInspector = ({ el, mode, onEditQuestion }: OverlayInspectorProps) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: it only catches Escape from the fields inside.
  <div className={styles.inspector} data-inspector onKeyDown={leaveFieldOnEscape}>
    <Panel>
      {el === 'caption' && <CaptionSettings />}
      {el === 'title' && <TitleSettings content={titleContentFor(mode)} onEditQuestion={onEditQuestion} />}
      {el === 'wm' && <WatermarkSettings />}
    </Panel>
    <footer className={styles.foot}>
      <Button title={withKey(removeTooltip(el, mode), 'delete')} onClick={() => removeOverlay(el)}>
        <IconTrash size={14} />
        Remove {restoreName(el, mode).toLowerCase()}
      </Button>
    </footer>
  </div>
);
