import type { ChatMessage } from "@/lib/records/message";
import { htmlPathFromUrl, resolveWorkspaceHtml } from "@/lib/workspace/served-html";

/** Guesses which workspace file a server URL shows, from the paths in the thread's tool calls. */
export function servedFile(label: string, messages: readonly ChatMessage[], command?: string): string | undefined {
  const path = htmlPathFromUrl(label);
  if (!path) return undefined;
  const fileName = path.slice(path.lastIndexOf("/") + 1);
  return resolveWorkspaceHtml(
    path,
    messages.flatMap((message) => pathsIn(message, fileName)),
    command,
  );
}

function pathsIn(message: ChatMessage, fileName: string): readonly string[] {
  if (message.kind !== "activity") return [];
  const { input = "", output = "", summary = "" } = message.tool;
  // Paths in a summary are relative to /workspace.
  const inWorkspace = summary.startsWith("/") ? summary : `/workspace/${summary}`;
  return [input, output, inWorkspace].flatMap((text) => workspacePathsEnding(text, fileName));
}

/** Every absolute path in `text` that ends in `fileName`. */
function workspacePathsEnding(text: string, fileName: string): readonly string[] {
  if (!text.includes(fileName)) return [];
  const name = fileName.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
  const path = new RegExp(String.raw`(?<=^|[\s"'\x60(=])/(?:[^\s"'\x60<>|()]*/)?${name}(?=$|[\s"'\x60)<>|,;:])`, "g");
  return text.match(path) ?? [];
}
