import type { MouseEvent } from "react";

/** For a control that may stand in a link or another control: a press on it does this, and nothing else. */
export function instead(act: () => void): (event: MouseEvent) => void {
  return (event) => {
    event.preventDefault();
    event.stopPropagation();
    act();
  };
}
