import { ignored } from "@shared/errors/ignored";
import { useEffect, useState } from "react";
import { BRACKETS } from "./shortcuts";

declare global {
  interface Navigator {
    /** The Keyboard API, which not every browser supports. */
    readonly keyboard?: { readonly getLayoutMap: () => Promise<ReadonlyMap<string, string>> };
  }
}

/** The labels of the physical "[" and "]" keys in the user's layout, such as "Ü / +". */
export function useBracketKeys(): string {
  const [signs, setSigns] = useState(BRACKETS);
  useEffect(() => {
    navigator.keyboard?.getLayoutMap().then((layout) => {
      const [left, right] = [layout.get("BracketLeft"), layout.get("BracketRight")];
      if (left && right) setSigns(`${left} / ${right}`.toUpperCase());
    }, ignored("the default labels stay"));
  }, []);
  return signs;
}
