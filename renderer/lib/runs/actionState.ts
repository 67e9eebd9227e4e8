/** What the priced main button of an action bar shows. */
export interface ActionState {
  kind: 'working' | 'blocked' | 'retry' | 'estimating' | 'buy' | 'go';
  label: string;
  /** In whole tokens. */
  cost: number | null;
  enabled: boolean;
  hint?: string;
}

/** The main action that an action bar publishes for the export dialog. */
export interface ExportOffer {
  action: ActionState;
  confirm(): void;
}
