import { parseMcpToolName, toolNameForDisplay } from "@shared/code/tool-names";
import type { DesignAgentStep, StepKind, StepStatus } from "@shared/design-agent/turns";
import { isRecord } from "@shared/values/is-record";
import { lastSegment } from "@shared/values/last-segment";
import { filePhrase } from "../permissions/command-summary";

/** A tool call in a chat's timeline. The fields of its detail depend on the engine and the tool. */
interface ToolCall {
  readonly callId?: string;
  readonly name?: string;
  readonly status?: StepStatus;
  readonly detail?: { readonly type?: string; readonly input?: unknown };
}

type Fields = Readonly<Record<string, unknown>>;

const FILE_NAME = /(?<![\w.-])[\w.-]+\.(?:json|css|md|html|tsx?|jsx?|txt)\b/g;
const READS =
  /\b(?:get-content|cat|type|head|tail|less|more|sed -n|rg|grep|select-string|ls|dir|get-childitem|find)\b/i;
const WRITES = /\b(?:set-content|out-file|add-content|tee|cp|mv|copy-item|move-item|new-item)\b|>/i;

export function stepFromToolCall(call: ToolCall): DesignAgentStep {
  const readsFile = /^(?:read|edit|patch)$/.test(call.detail?.type ?? "") ? fileName(call) : undefined;
  const { callId: id, status = "completed" } = call;
  return { id, label: labelFor(call), kind: stepKind(call), status, readsFile };
}

function fileName({ detail = {} }: ToolCall): string | undefined {
  const fields: Fields = { ...(isRecord(detail.input) && detail.input), ...detail };
  const path = [fields.filePath, fields.file_path, fields.path].find((value) => value !== undefined);
  return typeof path === "string" ? lastSegment(path) : undefined;
}

function labelFor(call: ToolCall): string {
  const { name = "", detail = {} } = call;
  const { type } = detail;
  const fields: Fields = { ...(isRecord(detail.input) && detail.input), ...detail };
  const file = fileName(call);
  const textField = (key: string) => (typeof fields[key] === "string" ? fields[key] : undefined);

  const mcpTool = parseMcpToolName(name);
  if (mcpTool) return mcpStep(mcpTool, textField);
  // A file named "toolu_…" contains the saved output of an earlier tool call.
  if (file && /^toolu_/i.test(file)) return "Read a tool's result";
  if (type === "search" && textField("query") !== undefined) return `Searched for ${textField("query")?.slice(0, 40)}`;
  if (type === "fetch" && textField("url"))
    return `Opened ${textField("url")
      ?.replace(/^https?:\/\//i, "")
      .slice(0, 48)}`;
  if (type === "shell" && textField("command") !== undefined) return shellStep(textField("command") ?? "");
  if (!file) return name || "Worked";
  if (type === "read") return `Read ${file}`;
  if (type === "write") return `Wrote ${file}`;
  return type === "edit" || type === "patch" ? `Edited ${file}` : `${name || "Used"} ${file}`;
}

function mcpStep(
  { server, tool }: { readonly server: string; readonly tool: string },
  text: (key: string) => string | undefined,
): string {
  const connectorName = (value: string | undefined) => (value ? toolNameForDisplay(value) : "a connector");
  const canvasTool = { "orvane-design": tool, orvane: tool.replace(/^orvane_/, "") }[server];
  if (canvasTool === "canvas_view") return `Looked at ${text("board") || text("artboard") || "a board"}`;
  if (canvasTool === "canvas_list") return "Looked over the boards";
  switch (tool) {
    case "orvane_connectors_list":
      return "Listed connectors";
    case "orvane_connectors_search":
      return ["Looked for a connector", text("query")?.slice(0, 40)].filter(Boolean).join(": ");
    case "orvane_connector_describe":
      return `Read how ${connectorName(text("tool"))} works`;
    case "orvane_connector_connect":
      return `Connected ${connectorName(text("connector"))}`;
    case "orvane_connector_call": {
      const action = text("action");
      return `Used ${connectorName(text("connector") ?? text("tool"))}${action ? ` · ${toolNameForDisplay(action).toLowerCase()}` : ""}`;
    }
    default:
      return `Used ${toolNameForDisplay(tool)}${server === "orvane" ? "" : ` (${toolNameForDisplay(server)})`}`;
  }
}

/**
 * Returns the label of a shell command. Checks for reading first: a command that copies one file's content into another
 * is labelled as reading.
 */
function shellStep(command: string): string {
  const files = filePhrase(command.match(FILE_NAME) ?? []);
  if (READS.test(command)) return files ? `Read ${files}` : "Looked at the files";
  if (WRITES.test(command)) return files ? `Wrote ${files}` : "Changed files";
  return "Ran a command";
}

function stepKind({ name = "", detail }: ToolCall): StepKind {
  if (name.startsWith("mcp__")) return "web";
  switch (detail?.type) {
    case "read":
    case "search":
      return "read";
    case "edit":
    case "write":
    case "patch":
      return "write";
    case "shell":
      return "run";
    case "fetch":
      return "web";
    default:
      return "other";
  }
}
