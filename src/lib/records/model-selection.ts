/** The engine and the model that a bot or one of its threads answers with. */
export interface ModelSelection {
  readonly instanceId: string;
  /** Empty while no model is known. */
  readonly model: string;
  readonly variant?: string;
  readonly effort?: string;
}
