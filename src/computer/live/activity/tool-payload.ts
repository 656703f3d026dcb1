import { isRecord } from "@shared/values/is-record";
import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import type { ToolCall } from "@/lib/records/tool-call";
import { connectorCallOf as readConnectorCall } from "@/lib/tools/connector-call";
import { type JsonRecord, jsonRecordOf, textOrUndefined } from "@/lib/tools/json-text";
import { normalizedToolName } from "@/lib/tools/tool-name";

/** A tool of the user's own computer, invoked through a connector call. */
export interface ZoravarCall {
  readonly name: string;
  readonly args: JsonRecord;
}

export const toolInputObject = memoizeByIdentity(({ input }: ToolCall) => jsonRecordOf(input));
export const toolOutputObject = memoizeByIdentity(({ output }: ToolCall) => jsonRecordOf(output));
export const connectorCallOf = memoizeByIdentity(readConnectorCall);

export function zoravarCallOf(tool: ToolCall): ZoravarCall | undefined {
  const call = connectorCallOf(tool);
  if (call?.action !== "zoravar.call" && call?.action !== "zoravar.cua.call") return undefined;
  const name = textOrUndefined(call.args.tool);
  return name ? { name, args: isRecord(call.args.args) ? call.args.args : {} } : undefined;
}

/** The arguments of the innermost call. */
export function toolArguments(tool: ToolCall): JsonRecord {
  return zoravarCallOf(tool)?.args ?? connectorCallOf(tool)?.args ?? toolInputObject(tool) ?? {};
}

/** The output object, without its `data` envelope. */
export function toolOutputData(tool: ToolCall): JsonRecord | undefined {
  const output = toolOutputObject(tool);
  return isRecord(output?.data) ? output.data : output;
}

export function firstText(record: JsonRecord | undefined, ...fields: readonly string[]): string | undefined {
  return fields.map((field) => textOrUndefined(record?.[field])).find(Boolean);
}

export function isShellCall(tool: ToolCall): boolean {
  return /^(?:bash$|pty_)/.test(normalizedToolName(tool.name)) || !!connectorCallOf(tool)?.action.startsWith("shell.");
}

export function stepCommandLine(tool: ToolCall): string {
  const { command, args } = connectorCallOf(tool)?.args ?? {};
  const words = [textOrUndefined(command), ...(Array.isArray(args) ? args.map(String) : [])].filter(Boolean);
  if (words.length > 0) return words.join(" ");
  const { input, summary, name } = tool;
  return input && !input.trimStart().startsWith("{") ? input : summary || name;
}

/** The text that a command printed. A command on the user's own computer returns it in `stdout` and `stderr` fields. */
export function commandOutput(tool: ToolCall): string {
  const { stdout, stderr } = connectorCallOf(tool)?.result ?? {};
  const printed = [stdout, stderr].filter((text) => typeof text === "string");
  return printed.length > 0 ? printed.join("\n") : (tool.output ?? "");
}

/** The target of a `show` call: a path, a web address, or "" for neither. Undefined for other tools. */
export function shownTarget(tool: ToolCall): string | undefined {
  if (!/^show(?:_user)?$/.test(normalizedToolName(tool.name))) return undefined;
  return firstText(toolInputObject(tool), "path", "filePath", "url") ?? "";
}
