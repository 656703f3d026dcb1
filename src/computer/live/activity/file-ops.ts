import { isRecord } from "@shared/values/is-record";
import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import type { ActivityMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import type { ConnectorCall } from "@/lib/tools/connector-call";
import { textOrUndefined } from "@/lib/tools/json-text";
import { normalizedToolName } from "@/lib/tools/tool-name";
import { fromDisplayWorkspacePath } from "@/lib/workspace/display-path";
import { WORKSPACE_ROOT } from "@/lib/workspace/workspace";
import { connectorCallOf, firstText, shownTarget, toolInputObject } from "./tool-payload";
import { isWebAddress } from "./wording";

/** One operation of a step on one file. */
export interface FileOp {
  readonly path: string;
  /** The verb is also shown to the user. */
  readonly verb: "Created" | "Written" | "Read" | "Listed" | "Shown" | "Edited";
  /** The text in the tool call. It may be truncated, and for an edit it is only the new part. */
  readonly content?: string;
  readonly stepId: string;
  readonly writing: boolean;
}

type Touch = Pick<FileOp, "verb" | "content"> & { readonly path: string | undefined };

const MAX_LISTED = 30;
const MAX_PATH_LENGTH = 1024;
const ABSOLUTE_PATH = /(?:\/workspace|\/tmp|~|[a-z]:\\)[^\s'"`<>|]*/gi;
/** Matches a path up to its extension, without what follows, such as a closing bracket. */
const CREATED_FILE = /^.*\.(?:pdf|png|jpe?g|gif|webp|svg|html?|md|[ct]sv|xlsx|docx|pptx|txt|json)\b/is;

export const fileOpsOfStep = memoizeByIdentity(({ id, tool }: ActivityMessage): readonly FileOp[] => {
  const call = connectorCallOf(tool);
  return (call ? filesTouchedByConnector(call, tool) : filesTouchedBy(tool)).flatMap(({ path, ...touch }) => {
    if (!path) return [];
    const writing = tool.ok === undefined && isProduced(touch);
    // A connector works on another computer, where a relative path is not below the workspace.
    return [{ ...touch, path: call ? path : workspacePath(path), stepId: id, writing }];
  });
});

/** Whether the bot created, changed or presented the file, as opposed to only reading it. */
export function isProduced({ verb }: Pick<FileOp, "verb">): boolean {
  return verb !== "Read" && verb !== "Listed";
}

/** Resolves a relative path against the workspace. */
export function workspacePath(path: string): string {
  return /^(?:[/~\\]|[a-z]:[\\/])/i.test(path) ? path : `${WORKSPACE_ROOT}/${path.replace(/^\.\//, "")}`;
}

function filesTouchedBy(tool: ToolCall): Touch[] {
  const { output = "" } = tool;
  const shown = shownTarget(tool);
  if (shown !== undefined) return isWebAddress(shown) ? [] : [{ verb: "Shown", path: shown }];
  const name = normalizedToolName(tool.name);
  const input = toolInputObject(tool);
  const path = firstText(input, "filePath", "file_path") ?? fromDisplayWorkspacePath(tool.summary ?? "");
  if (name === "bash") return createdFiles(output);
  if (name === "write")
    return input ? [{ verb: "Written", path, content: textOrUndefined(input.content) }] : parseWriteInput(tool);
  if (name === "read")
    return [{ verb: "Read", path, content: (tool.ok !== false && stripFileMarkup(output)) || undefined }];
  if (/^(?:edit|multiedit|morph_edit|apply_patch|patch)$/.test(name)) {
    return [{ verb: "Edited", path, content: firstText(input, "newString", "new_string") }];
  }
  if (name !== "glob" || tool.ok === false) return [];
  const paths = output.split("\n").filter((line) => /[\\/]/.test(line));
  return paths.slice(0, MAX_LISTED).map((line) => ({ verb: "Listed", path: line.trim() }));
}

function filesTouchedByConnector({ action, args, result }: ConnectorCall, { output = "" }: ToolCall): Touch[] {
  const path = textOrUndefined(args.path);
  if (action.startsWith("shell.")) return createdFiles(output);
  if (action === "fs.write") return [{ verb: "Written", path, content: textOrUndefined(args.content) }];
  if (action === "fs.read") {
    return [
      { verb: "Read", path, content: result.encoding === "base64" ? undefined : textOrUndefined(result.content) },
    ];
  }
  if (action !== "fs.list" || !Array.isArray(result.entries)) return [];
  return result.entries
    .filter(isRecord)
    .filter(({ name, isDirectory }) => textOrUndefined(name) && isDirectory !== true)
    .map((entry) => ({ verb: "Listed", path: textOrUndefined(entry.path) ?? `${path ?? ""}/${entry.name}` }));
}

function createdFiles(output: string): Touch[] {
  const paths = (output.match(ABSOLUTE_PATH) ?? []).flatMap((path) => CREATED_FILE.exec(path)?.[0] ?? []);
  return [...new Set(paths)]
    .filter(({ length }) => length <= MAX_PATH_LENGTH)
    .map((path) => ({ verb: "Created", path }));
}

/** Parses the input of a write, which the backend shortens to the path, a blank line and the start of the content. */
function parseWriteInput({ input = "" }: ToolCall): Touch[] {
  const [path = "", ...content] = input.split("\n\n");
  return path.trimStart().startsWith("{") ? [] : [{ verb: "Written", path, content: content.join("\n\n") }];
}

function stripFileMarkup(output: string): string {
  return output
    .replace(/^<file>\n?/, "")
    .replace(/\n?<\/file>.*$/s, "")
    .replace(/^ *\d{1,6}\| ?/gm, "");
}
