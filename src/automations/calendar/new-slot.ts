/** The time slot that the user has selected by clicking, dragging or dropping. */
export interface NewSlot {
  readonly at: number;
  readonly durationMinutes: number;
  /** The id of the bot that was dropped on the slot; empty without one. */
  readonly botIds: readonly string[];
  /** The point in the window to open the dialog beside. */
  readonly anchor: { readonly x: number; readonly y: number };
}
