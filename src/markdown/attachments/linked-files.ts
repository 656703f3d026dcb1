import { encloseSpacedPaths } from "@shared/links/spaced-paths";
import { separateNestedFences } from "@shared/markdown/nested-fences";
import { isMarkdownTooComplex } from "@shared/values/markdown-complexity";
import type { Nodes } from "mdast";
import { baseName } from "@/lib/attachments/attachment-tags";
import { safeDownloadName } from "@/lib/files/download-name";
import { linkLocalPath, referredPath } from "@/lib/links/local-path";
import type { MessageFile } from "@/media";
import { createPieceCutter } from "../source/cut-pieces";
import { parseMarkdown, withDescendants } from "../source/parse-markdown";

/** The local files that a Markdown text links to, including duplicates. */
export function collectMediaRefs(text: string): MessageFile[] {
  if (!/\][(:]/.test(text)) return [];
  const pieces = createPieceCutter()(separateNestedFences(text)).pieces.filter(
    ({ kind, source }) => kind !== "code" && !isMarkdownTooComplex(source),
  );
  const source = encloseSpacedPaths(pieces.map(({ source }) => source).join(""));
  // Parse without math. Otherwise, "$5 [a](b.pdf) $6" would contain a formula instead of a link.
  const nodes = parseMarkdown(source, { hasMath: false }).flatMap(withDescendants);
  const addresses = new Map<string, string>();
  for (const node of nodes) {
    if (node.type === "definition" && !addresses.has(node.identifier)) addresses.set(node.identifier, node.url);
  }
  return nodes.flatMap((node) => {
    const path = linkUrlOf(node, addresses);
    if (path === undefined || linkLocalPath(path) === undefined || containsImage(node)) return [];
    const name = baseName(referredPath(path));
    return name ? { path, name: safeDownloadName(name), linked: true } : []; // a folder has no name here: "site/"
  });
}

function linkUrlOf(node: Nodes, addresses: ReadonlyMap<string, string>): string | undefined {
  if (node.type === "link") return node.url;
  return node.type === "linkReference" ? addresses.get(node.identifier) : undefined;
}

function containsImage(node: Nodes): boolean {
  return withDescendants(node).some(({ type }) => type === "image" || type === "imageReference");
}
