import { useEffect, useState } from "react";
import { BRACKETS } from "./shortcuts";

declare global {
  interface Navigator {
    /** Not every browser tells. */
    readonly keyboard?: { readonly getLayoutMap: () => Promise<ReadonlyMap<string, string>> };
  }
}

/** What stands on the keys where some keyboards have "[" and "]", such as "Ü / +". */
export function useBracketKeys(): string {
  const [signs, setSigns] = useState(BRACKETS);
  useEffect(() => {
    navigator.keyboard?.getLayoutMap().then(
      (layout) => {
        const [left, right] = [layout.get("BracketLeft"), layout.get("BracketRight")];
        if (left && right) setSigns(`${left} / ${right}`.toUpperCase());
      },
      () => {}, // where it is not told, the usual signs stand
    );
  }, []);
  return signs;
}
