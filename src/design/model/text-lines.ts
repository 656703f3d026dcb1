import { textRuns } from "@shared/design/spans";
import type { DesignNode, DesignSpan } from "@shared/design/types";

export const PARAGRAPH_SPACING_VAR = "--paragraph-spacing";

/** A text layer's runs, cut at line feeds. An empty line has no runs, and there is always at least one line. */
export function textLines(node: DesignNode): DesignSpan[][] {
  const lines: DesignSpan[][] = [[]];
  for (const run of textRuns(node)) {
    for (const [index, text] of run.text.split("\n").entries()) {
      if (index > 0) lines.push([]);
      if (text) lines.at(-1)?.push({ ...run, text });
    }
  }
  return lines;
}
