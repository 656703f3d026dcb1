import type { ToolCall } from "@/lib/records/tool-call";
import { jsonRecordOf } from "./json-text";
import { normalizedToolName } from "./tool-name";

const WRITING_TOOLS = new Set(["write", "edit", "multiedit", "apply_patch", "patch", "morph_edit"]);

const MEMORY_FILE = String.raw`(?:/workspace/)?\.zendrel/memory/([\p{L}\p{M}\p{N}_./-]+\.md)(?![\w/-]|\.\w)`;
const NAMED_FILE = new RegExp(String.raw`(?:^|[\s"'\x60=])${MEMORY_FILE}`, "u");
const REDIRECTED_FILE = new RegExp(String.raw`(?:>|\btee\b(?:\s+-\w+)*)\s*(?:\\?["'])?${MEMORY_FILE}`, "u");

/**
 * The name of the memory file that a successful call wrote, with a file tool or a shell redirection. An edit that only
 * removes lines does not count: the bot forgot something.
 */
export function memoryFileWritten(call: ToolCall | undefined): string | undefined {
  if (!call?.ok) return undefined;
  const writtenFile = WRITING_TOOLS.has(normalizedToolName(call.name)) ? NAMED_FILE : REDIRECTED_FILE;
  const path = writtenFile.exec(`${call.input ?? ""}\n${call.summary ?? ""}`)?.[1];
  return path && !onlyRemovesLines(call) ? path.split("/").at(-1) : undefined;
}

function onlyRemovesLines({ input }: ToolCall): boolean {
  const { oldString, newString } = jsonRecordOf(input) ?? {};
  if (typeof oldString !== "string" || typeof newString !== "string") return false;
  const linesBefore = new Set(oldString.split("\n"));
  return newString.length < oldString.length && newString.split("\n").every((line) => !line || linesBefore.has(line));
}
