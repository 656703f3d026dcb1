import { Monitor } from "lucide-react";
import { type PointerEvent, useState } from "react";
import { LayerPortal } from "@/ui/layer";
import { teamTileAt } from "../drag/team-tile-at";
import { usePointerDrag } from "../drag/use-pointer-drag";
import type { TeamSection } from "../model/team-section";
import type { TeamComputer } from "./team-computer";

/** Distance of the hint from the pointer. */
const HINT_OFFSET_PX = 14;

interface Hint {
  readonly x: number;
  readonly y: number;
  readonly text: string;
}

interface DragHandleProps {
  readonly computer: TeamComputer;
  readonly detail: string;
  readonly sections: readonly TeamSection[];
  readonly isDisabled: boolean;
  /** Called with the key of the team that the computer was dropped on. */
  readonly onDrop: (section: string) => void;
}

/** The head of a computer's card, which can be dragged onto a team of the canvas. */
export function DragHandle({ computer, detail, sections, isDisabled, onDrop }: DragHandleProps) {
  const [hint, setHint] = useState<Hint>();
  const drag = usePointerDrag();

  function startDrag({ nativeEvent, currentTarget: handle }: PointerEvent<HTMLElement>) {
    if (isDisabled) return;
    handle.focus({ preventScroll: true });
    let target: Target | undefined;
    const changeTarget = (next: Target | undefined) => {
      if (next?.tile === target?.tile) return;
      target?.tile.removeAttribute("data-computer-dropping");
      next?.tile.setAttribute("data-computer-dropping", "true");
      target = next;
    };
    drag.start(nativeEvent, {
      surface: handle,
      onMove: (pointer) => {
        changeTarget(targetAt(pointer, sections));
        setHint({ x: pointer.clientX, y: pointer.clientY, text: hintFor(computer, target?.team) });
      },
      onEnd: (released) => {
        const dropped = released && targetAt(released, sections);
        changeTarget(undefined);
        setHint(undefined);
        if (dropped) onDrop(dropped.team.key);
      },
    });
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset groups fields
    <div
      role="group"
      aria-label={`Drag ${computer.name} to a team`}
      tabIndex={-1}
      className="flex cursor-grab touch-none select-none items-center gap-2.5 rounded-sm active:cursor-grabbing"
      onPointerDown={startDrag}
    >
      <ComputerLabel name={computer.name} detail={`Box · ${detail}`} />
      {hint && (
        <LayerPortal>
          <div
            className="pointer-events-none fixed top-0 left-0 z-60 flex max-w-70 items-center gap-2.5 rounded-lg bg-card px-3 py-2 shadow-md"
            style={{ translate: `${hint.x + HINT_OFFSET_PX}px ${hint.y + HINT_OFFSET_PX}px` }}
          >
            <ComputerLabel name={computer.name} detail={hint.text} />
          </div>
        </LayerPortal>
      )}
    </div>
  );
}

function ComputerLabel({ name, detail }: { readonly name: string; readonly detail: string }) {
  return (
    <>
      <Monitor className="flex-none text-ink-tertiary" />
      <span className="min-w-0">
        <span className="block truncate font-medium">{name}</span>
        <span className="block truncate text-ink-secondary text-sm">{detail}</span>
      </span>
    </>
  );
}

interface Target {
  readonly tile: HTMLElement;
  readonly team: TeamSection;
}

function targetAt(pointer: globalThis.PointerEvent, sections: readonly TeamSection[]): Target | undefined {
  const tile = teamTileAt(pointer);
  const team = sections.find(({ key }) => key === tile?.dataset.teamKey);
  return tile && team && { tile, team };
}

function hintFor({ section }: TeamComputer, team: TeamSection | undefined): string {
  if (!team) return "Drop onto a team";
  const isElsewhere = section !== null && section !== team.key;
  return isElsewhere ? "Unassign before moving to another team" : `Assign to ${team.name}`;
}
