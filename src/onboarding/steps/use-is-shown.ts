import { useEffect, useRef } from "react";

/** Tells whether the step still shows. A save that settles after the user has left must not move the flow. */
export function useIsShown(): () => boolean {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return () => isShown.current;
}
