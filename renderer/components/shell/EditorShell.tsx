/*
 * Lays out the editor: up to two side columns, the centre, and a dock below. Stored sizes come
 * from useShellLayout, a running drag overrides one of them, and shellWidths and shellHeights fit
 * the result to the measured size of the root element. What comes out sets the grid template. The
 * handles report back through drag while the pointer moves and through commit at the end, and only
 * commit writes to the stored layout. The dock can also grow by itself, when its content reports
 * missing pixels through DockRoom.
 */
import { type ReactNode, useEffect, useState } from 'react';
import type { StepId } from '../../lib/modes/steps.ts';
import { type Side, TIMELINE_MAX, TIMELINE_MIN } from '../../lib/shell/panelLayout.ts';
import { shellHeights, shellWidths } from '../../lib/shell/shellFit.ts';
import { useSize } from '../controls/useSize.ts';
import { ContextMenu } from '../menu/ContextMenu.tsx';
import { InlineRow } from '../menu/InlineRow.tsx';
import { DockRoom } from '../timeline/dockRoom.ts';
import { CloseButton } from './ColumnControls.tsx';
import styles from './EditorShell.module.css';
import { LeftTabs, leftBodyId, leftTabId } from './LeftTabs.tsx';
import { ResizeHandle } from './ResizeHandle.tsx';
import { ShellColumn } from './ShellColumn.tsx';
import { useEditorKeys } from './useEditorKeys.ts';
import { useGrownDock } from './useGrownDock.ts';
import { useResolvedTab } from './useResolvedTab.ts';
import { useShellLayout } from './useShellLayout.ts';

/** What a mode puts into the shell. */
export interface EditorShellProps {
  step: StepId;
  /** The transcript; null: the mode has no left column at all. */
  left: ReactNode;
  /** The mode's working set, which shares the left column. */
  leftTabs?: { label: string; count?: number | undefined; content: ReactNode } | undefined;
  /**
   * Weighs only in the choice of the tab; when the transcript tab is up, left is rendered whatever
   * this says.
   */
  hasTranscript?: boolean;
  centre: ReactNode;
  /** Null: no right column. */
  right: ReactNode;
  /**
   * Without it the heading stays empty, and ShellColumn falls back to "right panel" as the
   * accessible name.
   */
  rightLabel?: string;
  onRightClose?: (() => void) | undefined;
  /** Absent: no dock. */
  timeline?: ReactNode;
}

/**
 * Only null and undefined count as absent. An empty string, 0 or false would still get its column,
 * so a mode must pass null to leave one out.
 */
const isThere = (node: ReactNode): boolean => node !== null && node !== undefined;

/** The one skeleton of every mode: two columns that resize and fold, the centre, and the dock below. */
export function EditorShell(props: EditorShellProps) {
  const { step, left, leftTabs, hasTranscript = false, centre, right, rightLabel = '', timeline } = props;
  const [hasLeft, hasRight, hasDock] = [left, right, timeline].map(isThere);
  // Tabs need a column to sit in: without a left column they are dropped, even if the mode passes
  // some.
  const tabs = hasLeft ? leftTabs : undefined;

  useEditorKeys();
  const [panel, change] = useShellLayout(step, { hasTabs: tabs !== undefined, hasRight: hasRight === true });
  const tab = useResolvedTab({ step, hasTabs: tabs !== undefined, chosen: panel.leftTab, hasTranscript });
  const [sizeRef, size] = useSize<HTMLDivElement>();

  /** What is being dragged overrides what is stored until it is released. */
  const [dragged, setDragged] = useState<{ part: Side | 'dock'; px: number } | null>(null);
  // Only the dragged part takes the live size; the other two keep their stored ones. While the
  // left column is dragged to 310, wanted('left', 280) gives 310, and the right column still gets
  // its own width.
  const wanted = (part: Side | 'dock', stored: number) => (dragged?.part === part ? dragged.px : stored);
  // Makes the pair of callbacks for one handle. A commit of null ends the drag without storing
  // anything, so the part goes back to its stored size.
  const resizing = (part: Side | 'dock', field: 'leftW' | 'rightW' | 'timelineH') => ({
    drag: (px: number) => setDragged({ part, px }),
    commit: (px: number | null) => {
      setDragged(null);
      if (px !== null) change({ [field]: px });
    },
  });
  const ofLeft = resizing('left', 'leftW');
  const ofRight = resizing('right', 'rightW');
  const ofDock = resizing('dock', 'timelineH');

  // A null width says that the side doesn't exist. A folded side does exist: it still passes its
  // width, and the shown flag tells shellWidths that it is folded.
  const { leftPx, rightPx } = shellWidths({
    leftW: hasLeft ? wanted('left', panel.leftW) : null,
    rightW: hasRight ? wanted('right', panel.rightW) : null,
    leftShown: !panel.leftCollapsed,
    rightShown: !panel.rightCollapsed,
    windowW: size.width,
  });
  // The grown height counts only while the stored one equals the step's default. Once another
  // height is committed, that one is used as it is.
  const { timelineH, shownPx, grow } = useGrownDock(step, panel.timelineH);
  const { timelinePx } = shellHeights({ timelineH: wanted('dock', timelineH), windowH: size.height });
  // Must follow shellHeights in each render: grow adds the missing pixels to this value, not to
  // the stored height. With 220 shown and 30.4 missing, it asks for 251.
  shownPx.current = timelinePx;
  const dockPx = hasDock ? timelinePx : 0;

  // The cleanup runs before each new value and on unmount, so the property doesn't outlive the
  // shell. Without a dock it is 0px.
  useEffect(() => {
    // What floats over the page stands above the dock.
    const { style } = document.documentElement;
    style.setProperty('--dock-height', `${dockPx}px`);
    return () => void style.removeProperty('--dock-height');
  }, [dockPx]);

  // The test on tabs also narrows its type, which lets the code below read tabs.label and
  // tabs.content without another check.
  const showsMedia = tabs !== undefined && tab === 'media';
  const leftName = showsMedia ? tabs.label : 'Transcript';
  // An absent side is false and is filtered out, so there is one track per rendered column: a left
  // column of 280 and no right one give "280px minmax(0, 1fr)". The 0 lets the centre shrink below
  // the width of its content.
  const columns = [hasLeft && `${leftPx}px`, 'minmax(0, 1fr)', hasRight && `${rightPx}px`];

  return (
    <div
      ref={sizeRef}
      className={styles.shell}
      style={{
        gridTemplateColumns: columns.filter(Boolean).join(' '),
        gridTemplateRows: hasDock ? `minmax(0, 1fr) ${dockPx}px` : 'minmax(0, 1fr)',
      }}
    >
      {hasLeft && (
        <ShellColumn
          side="left"
          name={leftName}
          width={panel.leftW}
          px={leftPx}
          folded={panel.leftCollapsed}
          onFold={(leftCollapsed) => change({ leftCollapsed })}
          onWidth={ofLeft.drag}
          onCommit={ofLeft.commit}
          head={
            <>
              <h2 className={tabs ? 'unseen' : undefined}>{leftName}</h2>
              {tabs && (
                <LeftTabs
                  step={step}
                  tab={tab}
                  label={tabs.label}
                  count={tabs.count}
                  onSelect={(leftTab) => change({ leftTab })}
                />
              )}
            </>
          }
          {...(tabs && {
            body: { id: leftBodyId(step), role: 'tabpanel', 'aria-labelledby': leftTabId(step, tab) },
          })}
        >
          {showsMedia ? tabs.content : left}
        </ShellColumn>
      )}

      <main className={styles.centre} data-area="centre">
        {centre}
      </main>

      {hasRight && (
        <ShellColumn
          side="right"
          name={rightLabel}
          width={panel.rightW}
          px={rightPx}
          folded={panel.rightCollapsed}
          onFold={(rightCollapsed) => change({ rightCollapsed })}
          onWidth={ofRight.drag}
          onCommit={ofRight.commit}
          head={
            <>
              <h2>{rightLabel}</h2>
              {props.onRightClose && <CloseButton onClick={props.onRightClose} />}
            </>
          }
        >
          {right}
        </ShellColumn>
      )}

      {hasDock && (
        <section className={styles.dock} aria-label="Timeline" data-area="dock">
          <ResizeHandle
            height={timelineH}
            effective={timelinePx}
            min={TIMELINE_MIN}
            max={TIMELINE_MAX}
            label="the timeline"
            onHeight={ofDock.drag}
            onCommit={ofDock.commit}
          />
          <DockRoom value={grow}>{timeline}</DockRoom>
        </section>
      )}
      <ContextMenu />
      <InlineRow />
    </div>
  );
}
