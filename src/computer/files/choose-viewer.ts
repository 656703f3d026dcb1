import type { WorkspaceFile } from "@/lib/workspace/workspace-file";
import { fileExtension, fileKindOf, officeKindOf } from "../previews";
import { lastPathSegment } from "./workspace-paths";

export type Viewer =
  "picture" | "pdf" | "video" | "audio" | "zip" | "office" | "none" | "html" | "markdown" | "sheet" | "source";

export function chooseViewer({ path, type, encoding, mimeType }: WorkspaceFile): Viewer {
  const name = lastPathSegment(path);
  const kind = fileKindOf(name);
  if (encoding === "base64") {
    if (mimeType?.startsWith("image/")) return "picture";
    if (kind === "pdf" || kind === "video" || kind === "audio") return kind;
    if (fileExtension(name) === "zip") return "zip";
    return officeKindOf(name) ? "office" : "none";
  }
  if (type === "binary") return "none";
  if (fileExtension(name) === "svg") return "picture";
  return kind === "html" || kind === "markdown" || kind === "sheet" ? kind : "source";
}

/** Whether the user can switch from this viewer to the file's source. */
export function hasSourceView(viewer: Viewer): boolean {
  return viewer === "html" || viewer === "markdown" || viewer === "sheet";
}
