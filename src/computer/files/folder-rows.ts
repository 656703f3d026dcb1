import { foldFileName } from "@/lib/text/fold-text";
import type { WorkspaceEntry } from "./workspace-requests";

export type FolderLayout = "grid" | "list";

/** One line of the virtualised folder view. */
export type FolderRow =
  | { readonly kind: "heading"; readonly title: string }
  | { readonly kind: WorkspaceEntry["type"]; readonly columns: number; readonly entries: readonly WorkspaceEntry[] };

const SECTIONS = [
  { kind: "directory", title: "Folders", gridColumns: 2 },
  { kind: "file", title: "Files", gridColumns: 3 },
] as const;

const collator = new Intl.Collator();

/** Filters and sorts a listing, and lays it out as a section of folders and a section of files. */
export function folderRows(entries: readonly WorkspaceEntry[], search: string, layout: FolderLayout): FolderRow[] {
  const query = foldFileName(search.trim());
  const matches = entries
    .filter(({ name }) => foldFileName(name).includes(query))
    .sort((one, other) => collator.compare(one.name, other.name));
  return SECTIONS.flatMap(({ kind, title, gridColumns }): FolderRow[] => {
    const members = matches.filter(({ type }) => type === kind);
    const columns = layout === "grid" ? gridColumns : 1;
    const rows = Array.from({ length: Math.ceil(members.length / columns) }, (_, row) => ({
      kind,
      columns,
      entries: members.slice(row * columns, (row + 1) * columns),
    }));
    return rows.length > 0 ? [{ kind: "heading", title }, ...rows] : [];
  });
}
