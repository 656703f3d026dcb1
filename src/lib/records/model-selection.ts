/** The engine and model that a bot or thread uses. */
export interface ModelSelection {
  readonly instanceId: string;
  /** Empty while no model is known. */
  readonly model: string;
  readonly variant?: string;
  readonly effort?: string;
}
