import { type DragEvent, useState } from "react";

/** The data type of a dragged computer, whose data is its id. */
const COMPUTER_DRAG_TYPE = "application/x-vym-computer";

/** Accepts computers that are dragged from elsewhere with the browser's own drag and drop. */
export function useComputerDrop(onDrop: ((computerId: string, team: string) => void) | undefined) {
  const [target, setTarget] = useState<string>();

  const teamUnder = ({ target, dataTransfer }: DragEvent) => {
    const isComputer = onDrop && dataTransfer.types.includes(COMPUTER_DRAG_TYPE);
    const tile = isComputer && target instanceof Element && target.closest<HTMLElement>("[data-team-key]");
    return tile ? tile.dataset.teamKey : undefined;
  };
  return {
    /** The key of the team under a dragged computer. */
    target,
    handlers: {
      onDragOver(event: DragEvent) {
        const team = teamUnder(event);
        setTarget(team);
        if (team === undefined) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = "link";
      },
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setTarget(undefined);
      },
      onDrop(event: DragEvent) {
        setTarget(undefined);
        const team = teamUnder(event);
        const computerId = event.dataTransfer.getData(COMPUTER_DRAG_TYPE);
        if (team === undefined || computerId === "") return;
        event.preventDefault();
        onDrop?.(computerId, team);
      },
    },
  } as const;
}
