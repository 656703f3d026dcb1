import { useEffect, useState } from "react";

/** State that reverts to undefined `shownForMs` after it was last set, such as a "Copied" mark. */
export function useBriefValue<Value>(shownForMs: number): readonly [Value | undefined, (value: Value) => void] {
  const [shown, setShown] = useState<{ readonly value: Value }>();
  useEffect(() => {
    if (!shown) return undefined;
    const timer = setTimeout(() => setShown(undefined), shownForMs);
    return () => clearTimeout(timer);
  }, [shown, shownForMs]);
  return [shown?.value, (value) => setShown({ value })];
}
