/** A symbol that replaces the body for the last `hold` milliseconds of every period. */
export interface SymbolShow {
  readonly name: SymbolName;
  readonly period: number;
  readonly hold: number;
}

export type SymbolName = "attention" | "puzzled";

const FADE_MS = 200;

/** SVG paths on the same 64 × 64 grid as the bodies. */
export const SYMBOL_OUTLINES: Readonly<Record<SymbolName, string>> = {
  attention:
    "M22.5 13.5a9.5 9.5 0 0 1 19 0l-2.3 20.2a7.25 7.25 0 0 1-14.4 0ZM32 46a7.3 7.3 0 0 1 0 14.6a7.3 7.3 0 0 1 0-14.6Z",
  puzzled:
    "M14 21a18 18 0 0 1 36 0c0 7.6-4.3 12-9 15-2 1.3-2.8 1.8-2.8 2.9a6.2 6.2 0 0 1-12.4 0c0-6.2 3-9.5 7-12.1 3.2-2.1 4.8-3.5 4.8-5.8a5.6 5.6 0 0 0-11.2 0a6.2 6.2 0 0 1-12.4 0ZM32 49.4a6.3 6.3 0 0 1 0 12.6a6.3 6.3 0 0 1 0-12.6Z",
};

/** Returns the symbol's opacity `elapsed` milliseconds after its state began. */
export function symbolOpacity({ period, hold }: SymbolShow, elapsed: number): number {
  const shownFor = (elapsed % period) - (period - hold);
  return Math.min(Math.max(Math.min(shownFor, hold - shownFor) / FADE_MS, 0), 1);
}

/** Returns the milliseconds until the symbol next appears; 0 while it is shown. */
export function timeUntilSymbol({ period, hold }: SymbolShow, elapsed: number): number {
  return Math.max(period - hold - (elapsed % period), 0);
}
