import { isComputerPlace } from "@/lib/computer/place";
import type { ComputerPlace } from "@/lib/records/computer";

const DESKTOP_TOOLS = new Set([
  "browser_click",
  "browser_fill",
  "screenshot",
  "click",
  "type_text",
  "press_key",
  "scroll",
  "computer_batch",
  "open_url",
  "double_click",
  "right_click",
  "drag",
  "hotkey",
  "move_cursor",
  "launch_app",
  "bring_to_front",
  "zoom",
]);

/** Where a tool call runs, if it gets a place icon: in a browser or on the thread's computer. */
export function toolPlace(toolName: string, threadPlace: ComputerPlace): ComputerPlace | undefined {
  const kind = computerToolKind(toolName);
  if (kind === "browser") return "browser";
  return kind === "computer" && isComputerPlace(threadPlace) ? threadPlace : undefined;
}

/** Whether a tool controls a browser, or a computer's mouse and keyboard. */
function computerToolKind(toolName: string): "browser" | "computer" | undefined {
  const name = toolName.toLowerCase();
  if (/^(?:mcp__)?browser__/.test(name)) return "browser";
  if (/^(?:(?:mcp__)?computer__|computer_)/.test(name)) return "computer";
  const ownName = name.replace(/^(?:mcp__.*?|[a-z][\w-]{0,31}?)__/, "");
  if (DESKTOP_TOOLS.has(ownName)) return "computer";
  return /^(?:agent_)?browser_/.test(ownName) ? "browser" : undefined;
}
