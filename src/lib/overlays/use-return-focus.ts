import { useEffect, useState } from "react";
import { focusFirstOf, isFocusLost } from "./focus";
import { focusReturnTargets } from "./layers";

/** On unmount, gives focus back to the element that had it on mount, unless the user has moved it elsewhere. */
export function useReturnFocus(): void {
  // Read during render, because a child's effect may take focus before this component's effects run.
  const [targets] = useState(focusReturnTargets);
  useEffect(
    () => () => {
      if (isFocusLost()) focusFirstOf(targets);
    },
    [targets],
  );
}
