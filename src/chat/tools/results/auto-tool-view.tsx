import type { JsonResult } from "./json-result";
import { ResultFrame } from "./result-frame";
import { ToolValueTree } from "./tool-value-tree";

/** The answer of a tool that no other view knows. */
export function AutoToolView({ value, problem }: JsonResult) {
  return (
    <ResultFrame testId="tool-view-auto" className="grid gap-2.5 p-3">
      {problem && <p className="wrap-break-word rounded-md bg-danger-tint px-3 py-2">{problem}</p>}
      {value !== null && <ToolValueTree value={value} />}
    </ResultFrame>
  );
}
