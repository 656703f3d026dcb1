/* Navigation between boards in Present. Functions return null if there is no board to go to. */
import type { DesignLink, DesignTransition } from "@shared/design/types";
import { BACK } from "./links";

export interface PresentState {
  readonly board: string;
  /** The boards visited before, oldest first. */
  readonly history: readonly string[];
  /** The transition with which the board was entered. */
  readonly transition: DesignTransition;
  readonly direction: 1 | -1;
}

export function presentStart(board: string): PresentState {
  return { board, history: [], transition: "instant", direction: 1 };
}

export function presentBack({ history }: PresentState, transition: DesignTransition): PresentState | null {
  const board = history.at(-1);
  return board === undefined ? null : { board, history: history.slice(0, -1), transition, direction: -1 };
}

export function followLink(
  state: PresentState,
  { to, transition }: DesignLink,
  boardIds: readonly string[],
): PresentState | null {
  if (to === BACK) return presentBack(state, transition);
  if (to === state.board || !boardIds.includes(to)) return null;
  return { board: to, history: [...state.history, state.board], transition, direction: 1 };
}

export function stepBoard(state: PresentState, boardIds: readonly string[], direction: 1 | -1): PresentState | null {
  const index = boardIds.indexOf(state.board);
  const board = index < 0 ? undefined : boardIds[index + direction];
  return board === undefined
    ? null
    : { board, history: [...state.history, state.board], transition: "slide", direction };
}
