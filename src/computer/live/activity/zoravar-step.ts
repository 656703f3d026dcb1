import { capitalize } from "@shared/values/capitalize";
import type { ToolCall } from "@/lib/records/tool-call";
import { toolCallLabel } from "@/lib/tools/tool-label";
import { normalizedToolName } from "@/lib/tools/tool-name";
import { connectorCallOf, firstText, toolArguments, toolOutputData, zoravarCallOf } from "./tool-payload";

/** A step on the user's own computer. `at` and `size` are in the pixels of its screen. */
export interface ZoravarStep {
  readonly label: string;
  readonly target?: string;
  readonly at?: { readonly x: number; readonly y: number };
  readonly size?: { readonly w: number; readonly h: number };
}

export function zoravarStepOf(tool: ToolCall): ZoravarStep {
  const args = toolArguments(tool);
  const data = toolOutputData(tool);
  const coordinate: unknown[] = Array.isArray(args.coordinate) ? args.coordinate : [];
  const x = [args.x, coordinate[0]].find(isFiniteNumber);
  const y = [args.y, coordinate[1]].find(isFiniteNumber);
  const [, w, h] = /(\d+)\s*[x×]\s*(\d+)/.exec(firstText(data, "screenSize", "screenshotSize") ?? "") ?? [];
  return {
    label: tool.spoken ? toolCallLabel(tool) : fallbackLabel(tool),
    target: firstText(data, "title") ?? firstText(args, "title", "window", "app", "text", "key"),
    at: x !== undefined && y !== undefined ? { x, y } : undefined,
    size: Number(w) && Number(h) ? { w: Number(w), h: Number(h) } : undefined,
  };
}

export function zoravarToolLabel(name: string): string {
  return capitalize(name.replace(/^(?:browser|zoravar)_/, "").replaceAll("_", " "));
}

export function browserStepLabel(tool: ToolCall | undefined): string {
  const call = tool && zoravarCallOf(tool);
  if (tool?.spoken) return toolCallLabel(tool);
  return call ? zoravarToolLabel(call.name) : "In the browser";
}

function fallbackLabel(tool: ToolCall): string {
  const call = zoravarCallOf(tool);
  if (call) return zoravarToolLabel(call.name);
  const action = connectorCallOf(tool)?.action ?? normalizedToolName(tool.name);
  return capitalize(action.replace(/^zoravar\./, "").replace(/[_.]/g, " "));
}

function isFiniteNumber(value: unknown): value is number {
  return Number.isFinite(value);
}
