import { ChevronLeft, ChevronRight, LayoutGrid, List } from "lucide-react";
import { type KeyboardEvent, useMemo, useRef, useState } from "react";
import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import { foldFileName } from "@/lib/text/fold-text";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import type { WorkspaceEntry } from "../../files/workspace-requests";
import { type FileOp, isProduced } from "../activity/file-ops";
import { fileKindText } from "../activity/file-tables";
import type { DesktopFolder } from "../activity/timeline";
import { portalWording, shownFileName } from "../activity/wording";
import type { FolderJump } from "../desktop/desktop-state";
import { DropFeedback, useDropZone } from "../parts/drop-zone";
import { Centered, SkeletonLines } from "../parts/placeholders";
import { PortalToolbarButton } from "../parts/toolbar-controls";
import { WindowFrame, type WindowPlacement } from "../windows/window-frame";
import { FileItems, type FileRow } from "./file-items";
import { enterFolder, type FileLocation, locationOf, nextLocation, previousLocation } from "./file-location";
import { Places } from "./places";
import { useListing } from "./use-listing";

interface PortalFileManagerProps {
  readonly frame: WindowPlacement;
  readonly owner: WorkspaceOwner;
  readonly botName: string;
  readonly recents: readonly FileOp[];
  /** Whether the bot lists files of another computer, such as the user's own. They are not in the workspace. */
  readonly listsElsewhere: boolean;
  /** The path that Recents highlights until the user picks another. */
  readonly selected: string | undefined;
  readonly zoravar: readonly DesktopFolder[];
  readonly jump: FolderJump | undefined;
  readonly onOpen: (path: string) => void;
}

/** The files that the turn touched, those that the thread produced, and the workspace itself. */
export function PortalFileManager(props: PortalFileManagerProps) {
  const { frame, owner, botName, recents, listsElsewhere, selected, zoravar, jump, onOpen } = props;
  const [location, setLocation] = useState(() =>
    locationOf(jump ?? { place: recents[0] || listsElsewhere ? "recents" : "workspace" }),
  );
  const [view, setView] = useState<"list" | "icons">("list");
  const [search, setSearch] = useState("");
  const [highlighted, setHighlighted] = useState<string>();
  const [lastJump, setLastJump] = useState(jump);
  if (jump && jump !== lastJump) {
    setLastJump(jump);
    goTo(locationOf(jump));
  }

  function goTo(next: FileLocation) {
    setLocation(next);
    setSearch("");
    setHighlighted(undefined);
  }
  function clearOnEscape(event: KeyboardEvent) {
    if (event.key !== "Escape" || !search) return;
    event.preventDefault();
    setSearch("");
  }

  const { place, folder } = location;
  const isWorkspace = place === "workspace";
  const isRecents = place === "recents";
  const pane = useRef<HTMLDivElement>(null);
  const dropZone = useDropZone(owner, folder);
  const { entries, hasFailed } = useListing(owner, isWorkspace ? folder : undefined, pane, dropZone.finished);
  const entryRows = useMemo(() => entries?.map(rowOfEntry) ?? [], [entries]);
  const touched = isRecents ? recents : (zoravar.find(({ name }) => name === place)?.files ?? []);
  const query = search.trim();
  const allRows = isWorkspace ? entryRows : touched.map(rowOfFileOp);
  const rows = query ? allRows.filter(({ name }) => foldFileName(name).includes(foldFileName(query))) : allRows;

  function emptyText(): string {
    if (isWorkspace && hasFailed && allRows.length === 0)
      return `The computer is asleep. It wakes when ${botName} works.`;
    if (query) return `Nothing named “${query}” here.`;
    return isRecents ? "Nothing touched yet this turn." : "This folder is empty.";
  }

  const previous = previousLocation(location);
  const next = nextLocation(location);
  const bar = (
    <>
      <PortalToolbarButton label="Back" icon={<ChevronLeft />} onClick={previous && (() => goTo(previous))} />
      <PortalToolbarButton label="Forward" icon={<ChevronRight />} onClick={next && (() => goTo(next))} />
      <p className="min-w-0 flex-1 truncate font-semibold text-lg">
        {isWorkspace ? shownFileName(folder) : isRecents ? "Recents" : place}
      </p>
      <PortalToolbarButton
        label="as Icons"
        icon={<LayoutGrid />}
        pressed={view === "icons"}
        onClick={() => setView("icons")}
      />
      <PortalToolbarButton label="as List" icon={<List />} pressed={view === "list"} onClick={() => setView("list")} />
      <input
        aria-label="Search this folder"
        placeholder="Search"
        className="h-7 w-40 min-w-16 rounded-sm bg-black/25 px-2.5 outline-offset-0"
        value={search}
        onChange={({ target }) => setSearch(target.value)}
        onKeyDown={clearOnEscape}
      />
    </>
  );
  return (
    <WindowFrame {...frame} toolbar bar={bar}>
      <div className="flex size-full">
        <Places place={place} folders={zoravar} botName={botName} onChoose={(place) => goTo(locationOf({ place }))} />
        <div ref={pane} className="relative min-w-0 flex-1" {...dropZone.handlers}>
          {rows.length > 0 ? (
            <FileItems
              {...{ rows, view }}
              noteHeading={isRecents ? "What it did" : "Kind"}
              highlighted={highlighted ?? (isRecents ? selected : undefined)}
              onHighlight={setHighlighted}
              onOpen={({ path, isFolder }) => (isFolder ? goTo(enterFolder(location, path)) : onOpen(path))}
            />
          ) : isWorkspace && !entries && !hasFailed ? (
            <div className="p-5">
              <SkeletonLines widths={[80, 60, 70]} />
            </div>
          ) : (
            <Centered>{emptyText()}</Centered>
          )}
          <DropFeedback zone={dropZone} folderName={shownFileName(folder)} />
        </div>
      </div>
    </WindowFrame>
  );
}

const rowOfFileOp = memoizeByIdentity((op: FileOp): FileRow => {
  const note = op.writing ? "Writing…" : op.verb;
  return { path: op.path, name: shownFileName(op.path), note, isChange: isProduced(op) };
});

function rowOfEntry({ path, name, type }: WorkspaceEntry): FileRow {
  const isFolder = type === "directory";
  return { path, name: portalWording(name), note: fileKindText(name, isFolder), isFolder };
}
