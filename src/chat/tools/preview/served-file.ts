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

/**
 * Guesses from which workspace file a server creates its start page. Returns undefined for the URL of another page, and
 * if the thread mentions no such file.
 */
export function startPageFile(label: string, messages: readonly ChatMessage[], command?: string): string | undefined {
  if (!/^[^/]+\/?$/.test(label)) return undefined;
  const files = messages.flatMap((message) => pathsIn(message, "index.html"));
  return files.length > 0 ? resolveWorkspaceHtml("/index.html", files, command) : undefined;
}

/** A page of a web server that runs on the bot's computer. */
export interface PreviewedPage {
  /** The page's URL for the user's browser. It ends like `label`, but a proxy can add to the beginning of its path. */
  readonly url: string;
  /** The page's address on the bot's computer, such as "localhost:3000/index.html". */
  readonly label: string;
  /** The page's file in the workspace; undefined unless it is an HTML file. */
  readonly path?: string;
}

/** Resolves a link in a previewed page. Returns undefined if it leads away from that page's server. */
export function linkedPage({ url, label, path = "" }: PreviewedPage, reference: string): PreviewedPage | undefined {
  const base = `http://${label}`;
  if (!URL.canParse(reference, base)) return undefined;
  const { origin, href } = new URL(reference, base);
  if (origin !== new URL(base).origin) return undefined;
  const before = label.slice(label.indexOf("/"));
  const after = href.slice(origin.length);
  // The address of a folder leads to its start page.
  const [fileBefore, fileAfter] = [before, after].map((path) =>
    htmlPathFromUrl(path.replace(/\/(?=$|[?#])/, "/index.html")),
  );
  return {
    url: replaceEnd(url, before, after),
    label: replaceEnd(label, before, after),
    path: fileBefore && fileAfter && replaceEnd(path, fileBefore, fileAfter),
  };
}

function replaceEnd(text: string, before: string, after: string): string {
  return text.slice(0, text.length - before.length) + after;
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
  const start = String.raw`(?<=^|[\s"'\x60(=])/`;
  const rest = String.raw`[^\s"'\x60<>|()]*`;
  const path = String.raw`${start}(?:${rest}/)?${name}(?=$|[\s"'\x60)<>|,;:])`;
  // Also match each other path as a whole. Otherwise, every slash of a hostile "=/=/=/…" would start a new search.
  const paths = text.matchAll(new RegExp(`(${path})|${start}${rest}`, "g"));
  return Array.from(paths, ([, found]) => found ?? []).flat();
}
