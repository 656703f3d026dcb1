/** Where the user pressed, dragged or dropped to schedule something. */
export interface NewSlot {
  readonly at: number;
  readonly durationMinutes: number;
  /** The bot that was dropped, if any. */
  readonly botIds: readonly string[];
  /** The point in the window to open the dialog beside. */
  readonly anchor: { readonly x: number; readonly y: number };
}
