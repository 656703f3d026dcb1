import { clamp } from "@shared/values/clamp";
import type { KeyboardEvent, ReactNode } from "react";

/** The index of a column or row: start, middle or end. */
type CellIndex = 0 | 1 | 2;

const INDEXES = [0, 1, 2] as const;
const CELLS = INDEXES.flatMap((row) => INDEXES.map((column) => ({ column, row })));
const ARROW_STEPS: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

interface NineCellGridProps {
  readonly label: string;
  readonly role: "radiogroup" | "group";
  readonly cellLabel: (column: CellIndex, row: CellIndex) => string;
  readonly isSelected: (column: CellIndex, row: CellIndex) => boolean;
  /** Renders the mark of a selected cell, which replaces its dot. */
  readonly renderMark: (column: CellIndex, row: CellIndex) => ReactNode;
  readonly onPick: (column: CellIndex, row: CellIndex) => void;
}

/**
 * A grid of three by three positions in a box. It is a single tab stop, and the arrow keys select a neighbouring cell.
 */
export function NineCellGrid({ label, role, cellLabel, isSelected, renderMark, onPick }: NineCellGridProps) {
  const tabStop = CELLS.find(({ column, row }) => isSelected(column, row)) ?? CELLS[0];

  function pickNeighbour(event: KeyboardEvent<HTMLElement>, column: number, row: number) {
    const step = ARROW_STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    const index = 3 * clamp(row + step[1], 0, 2) + clamp(column + step[0], 0, 2);
    const neighbour = event.currentTarget.parentElement?.querySelectorAll("button")[index];
    neighbour?.focus();
    neighbour?.click();
  }

  return (
    <div className="grid h-fit flex-none grid-cols-3 rounded-sm bg-raised" {...{ role, "aria-label": label }}>
      {CELLS.map((cell) => {
        const { column, row } = cell;
        const selected = isSelected(column, row);
        const name = cellLabel(column, row);
        return (
          <button
            key={name}
            type="button"
            title={name}
            aria-label={name}
            {...(role === "radiogroup" ? { role: "radio", "aria-checked": selected } : { "aria-pressed": selected })}
            tabIndex={cell === tabStop ? 0 : -1}
            className="grid size-6 place-items-center rounded-sm -outline-offset-2 transition-colors hover:bg-raised-hover"
            onClick={() => onPick(column, row)}
            onKeyDown={(event) => pickNeighbour(event, column, row)}
          >
            {selected ? renderMark(column, row) : <span className="size-0.75 rounded-full bg-ink-tertiary" />}
          </button>
        );
      })}
    </div>
  );
}
