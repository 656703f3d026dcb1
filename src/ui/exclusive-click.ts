import type { MouseEvent } from "react";

/** A click handler for a control nested in a link or another control: runs `act` without triggering the outer one. */
export function exclusiveClick(act: () => void): (event: MouseEvent) => void {
  return (event) => {
    event.preventDefault();
    event.stopPropagation();
    act();
  };
}
