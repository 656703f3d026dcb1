import type { ChatMessage } from "@/lib/records/message";
import { htmlPathFromUrl, resolveWorkspaceHtml } from "@/lib/workspace/served-html";

/** The file behind the address of a served page, by the paths that the thread's tool calls name. */
export function servedFile(label: string, messages: readonly ChatMessage[]): string | undefined {
  const path = htmlPathFromUrl(label);
  if (!path) return undefined;
  const fileName = path.slice(path.lastIndexOf("/") + 1);
  return resolveWorkspaceHtml(
    path,
    messages.flatMap((message) => pathsIn(message, fileName)),
  );
}

function pathsIn(message: ChatMessage, fileName: string): readonly string[] {
  if (message.kind !== "activity") return [];
  const { input = "", output = "", summary = "" } = message.tool;
  // A summary names files of the workspace without its folder.
  const inWorkspace = summary.startsWith("/") ? summary : `/workspace/${summary}`;
  return [input, output, inWorkspace].flatMap((text) => workspacePathsEnding(text, fileName));
}

/** Every absolute path in a text that leads to a file of this name. */
function workspacePathsEnding(text: string, fileName: string): readonly string[] {
  if (!text.includes(fileName)) return [];
  const name = fileName.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
  const path = new RegExp(String.raw`(?<=^|[\s"'\x60(=])/(?:[^\s"'\x60<>|()]*/)?${name}(?=$|[\s"'\x60)<>|,;:])`, "g");
  return text.match(path) ?? [];
}
