/** The engine and model that a bot or thread uses. */
export interface ModelSelection {
  readonly instanceId: string;
  /** The model's id; empty while no model is known. */
  readonly model: string;
  readonly variant?: string;
  readonly effort?: string;
}
