/*
 * Renders the two-tab switch at the head of the left column. It keeps no state: a click or an
 * arrow key calls onSelect, and the new tab comes back as a prop.
 */
import { type KeyboardEvent, useRef } from 'react';
import type { StepId } from '../../lib/modes/steps.ts';
import type { LeftTab } from '../../lib/shell/panelLayout.ts';
import styles from './LeftTabs.module.css';

interface LeftTabsProps {
  step: StepId;
  tab: LeftTab;
  /** The mode's working set. */
  label: string;
  count?: number | undefined;
  onSelect: (tab: LeftTab) => void;
}

const TAB_FOR_KEY: Readonly<Record<string, LeftTab>> = {
  ArrowLeft: 'transcript',
  ArrowUp: 'transcript',
  Home: 'transcript',
  ArrowRight: 'media',
  ArrowDown: 'media',
  End: 'media',
};

/**
 * EditorShell puts the same ids on the panel, so that tab and panel name each other. Change the
 * pattern only here.
 */
export const leftBodyId = (step: StepId): string => `left-${step}`;
export const leftTabId = (step: StepId, tab: LeftTab): string => `left-${step}-${tab}`;

/** Transcript and working set share the left column. */
export function LeftTabs({ step, tab, label, count, onSelect }: LeftTabsProps) {
  const list = useRef<HTMLDivElement>(null);

  const onKeyDown = (event: KeyboardEvent) => {
    const next = TAB_FOR_KEY[event.key];
    if (!next) return;
    event.preventDefault();
    // Keeps the key from the window listener, where an arrow would also step the playhead.
    event.stopPropagation();
    onSelect(next);
    // Both buttons are rendered at all times, so the next one is found and can take the focus even
    // while its tabIndex is still -1.
    list.current?.querySelector<HTMLElement>(`#${leftTabId(step, next)}`)?.focus();
  };

  // Only the selected tab is a Tab stop; the arrow keys reach the other.
  const tabProps = (of: LeftTab) => ({
    type: 'button' as const,
    role: 'tab',
    id: leftTabId(step, of),
    'aria-selected': tab === of,
    'aria-controls': leftBodyId(step),
    tabIndex: tab === of ? 0 : -1,
    className: styles.tab,
    onClick: () => onSelect(of),
  });

  return (
    <div
      ref={list}
      role="tablist"
      aria-label="What the left panel shows"
      className={styles.tabs}
      onKeyDown={onKeyDown}
    >
      <button {...tabProps('transcript')} title="Show the transcript">
        Transcript
      </button>
      <button {...tabProps('media')} title={`Show ${label}`}>
        {label}
        {count !== undefined && <span className="num">{count}</span>}
      </button>
    </div>
  );
}
