import { ChevronRight, Folder } from "lucide-react";
import { FileName, Plate, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { FileKindIcon, fileKindLabel } from "../previews";
import type { FolderLayout } from "./folder-rows";
import { displayEntryName } from "./workspace-paths";
import type { WorkspaceEntry } from "./workspace-requests";

interface EntryTileProps {
  readonly entry: WorkspaceEntry;
  readonly layout: FolderLayout;
  readonly isOpening: boolean;
  readonly onClick: () => void;
}

export function EntryTile({ entry: { name, path, type, ignored }, layout, isOpening, onClick }: EntryTileProps) {
  const isFolder = type === "directory";
  const isList = layout === "list";
  const isTall = !isList && !isFolder;
  const shownName = displayEntryName(name);
  const kind = isFolder ? "Folder" : fileKindLabel(name);
  return (
    <button
      type="button"
      title={path}
      aria-label={`${shownName} ${kind}`}
      data-path={path}
      aria-busy={isOpening}
      onClick={onClick}
      className={classNames(
        "flex min-w-0 items-center rounded-md px-2 -outline-offset-2 transition-colors hover:bg-raised active:bg-raised-hover",
        isTall ? "flex-col justify-center gap-2" : "gap-2.5 text-start",
      )}
    >
      {/* An ignored entry dims its icon and takes the secondary ink, which keeps the name readable. */}
      <span className={classNames("grid flex-none place-items-center", isTall && "size-12", ignored && "opacity-60")}>
        {renderIcon()}
      </span>
      <span className={classNames("min-w-0", isTall ? "w-full" : "flex-1", isList && "flex items-center gap-3")}>
        <FileName
          name={shownName}
          className={classNames("flex-1", isTall && "justify-center", ignored ? "text-ink-secondary" : "font-medium")}
        />{" "}
        <span className="block max-w-full flex-none truncate text-ink-secondary text-sm">{kind}</span>
      </span>
      {isList && (isOpening ? <Spinner className="size-3" /> : <ChevronRight className="size-3 text-ink-tertiary" />)}
    </button>
  );

  function renderIcon() {
    if (isFolder) {
      return (
        <Plate size={isList ? "medium" : "large"}>
          <Folder />
        </Plate>
      );
    }
    if (isList) return <FileKindIcon name={name} size="small" />;
    return isOpening ? <Spinner /> : <FileKindIcon name={name} size="large" />;
  }
}
