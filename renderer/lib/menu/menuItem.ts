export interface ContextMenuItem {
  id: string;
  label: string;
  /** Shown at the item's end, as a rule its key. */
  hint?: string;
  danger?: boolean;
  disabled?: boolean;
  disabledReason?: string;
  title?: string;
}
