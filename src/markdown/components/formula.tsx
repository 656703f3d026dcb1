import { useLayoutEffect, useRef } from "react";
import { useOnDemand } from "../use-on-demand";

type Typeset = typeof import("./typesetter").typeset;

let typesetter: Typeset | undefined;

async function loadTypesetter(): Promise<void> {
  typesetter = (await import("./typesetter")).typeset;
}

/** Delays showing the TeX source, so that it does not flash while KaTeX loads. */
const SHOWN_LATE = "transition-opacity delay-300 starting:opacity-0";

export interface FormulaProps {
  readonly tex: string;
  readonly isDisplay: boolean;
}

/** Clips inline formulas, because TeX can place glyphs anywhere, even over other messages. */
const INLINE_LOOK = "[&_.base]:overflow-clip [&_.base]:[overflow-clip-margin:1em]";

/** A formula, shown as TeX source until KaTeX has loaded. Screen readers get MathML. */
export function Formula({ tex, isDisplay }: FormulaProps) {
  const typeset = useOnDemand(() => typesetter, loadTypesetter);
  const place = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    if (typeset && place.current) typeset(tex, place.current, isDisplay);
  }, [typeset, tex, isDisplay]);

  if (typeset) {
    const look = isDisplay ? "block overflow-x-auto overflow-y-hidden py-1" : INLINE_LOOK;
    return <span key="set" ref={place} dir="ltr" className={look} />;
  }
  return isDisplay ? (
    <pre dir="ltr" className={`fact overflow-x-auto text-ink-secondary ${SHOWN_LATE}`}>
      {tex}
    </pre>
  ) : (
    <code dir="ltr" className={`fact leading-none ${SHOWN_LATE}`}>
      {tex}
    </code>
  );
}
