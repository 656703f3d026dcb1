import type { JsonResult } from "./json-result";
import { ResultFrame } from "./result-frame";
import { ToolValueTree } from "./tool-value-tree";

/** The fallback view for the JSON result of any tool. */
export function AutoToolView({ value, error }: JsonResult) {
  return (
    <ResultFrame testId="tool-view-auto" className="grid gap-2.5 p-3">
      {error && <p className="wrap-break-word rounded-md bg-danger-tint px-3 py-2">{error}</p>}
      {value !== null && <ToolValueTree value={value} />}
    </ResultFrame>
  );
}
