/** A cloud computer that the bots of a team share. */
export interface TeamComputer {
  readonly id: string;
  readonly name: string;
  readonly state: string;
  /** The key of its team; null while it has none. */
  readonly section: string | null;
  /** Whether someone has paused the bots' control to use the desktop. */
  readonly held: boolean;
  readonly problem?: string;
}

/** A computer that was dropped on a team of the canvas. The computers panel asks whether to assign it. */
export interface ComputerDrop {
  readonly id: string;
  /** The key of the team. */
  readonly section: string;
}
