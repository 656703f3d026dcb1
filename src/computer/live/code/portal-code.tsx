import { Files, GitBranch, Search, X } from "lucide-react";
import { useMemo } from "react";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { FileTypeIcon } from "@/ui";
import { officeKindOf } from "../../previews";
import type { FileOp } from "../activity/file-ops";
import { languageLabel } from "../activity/file-tables";
import { shownFileName } from "../activity/wording";
import type { EditorMode } from "../desktop/desktop-state";
import { openTouchedFile } from "../desktop/open-file";
import { ToolbarSwitch } from "../parts/toolbar-controls";
import { useFileRead } from "../parts/use-file-read";
import type { FitListener } from "../parts/use-image-fit";
import { WindowFrame, type WindowPlacement } from "../windows/window-frame";
import { EditorArea, EmptyEditor, isPreviewable } from "./editor-area";
import { MediaView, mediaKindOf } from "./media-view";

const MAX_LINES = 4000;
const MODES = [{ value: "preview" }, { value: "code" }] as const;

interface PortalCodeProps {
  readonly frame: WindowPlacement;
  readonly owner: WorkspaceOwner;
  readonly file: FileOp | undefined;
  readonly isOpenedByUser: boolean;
  readonly live: boolean;
  readonly busy: boolean;
  /** Whether the bot has started a file step. Its path may not be known yet. */
  readonly starting: boolean;
  readonly mode: EditorMode;
  readonly onMode: (mode: EditorMode) => void;
  readonly onFiles: () => void;
  readonly onFit: FitListener;
}

/**
 * One file of the turn. Its text is typed out while the bot writes it; afterwards the file is read from the computer.
 */
export function PortalCode(props: PortalCodeProps) {
  const { frame, owner, file, isOpenedByUser, live, busy, starting, mode, onMode, onFiles, onFit } = props;
  const isWriting = live && !!file?.writing;
  const read = useFileRead(owner, file?.path, {
    enabled: !isWriting,
    reloadKey: `${file?.stepId} ${file?.writing}`,
    mayWake: isOpenedByUser,
    busy,
  });
  // While the bot writes, its text takes precedence over an earlier read of the same file.
  const content = isWriting ? file?.content : (read.text ?? file?.content);
  const lines = useMemo(() => content?.split("\n", MAX_LINES), [content]);
  const name = file ? shownFileName(file.path) : "";

  if (file && read.url && !isWriting && !officeKindOf(file.path)) {
    const kind = mediaKindOf(file.path, read.mime);
    const bar = (
      <>
        <div className="min-w-0 flex-1">
          <p className="truncate font-semibold">{name}</p>
          <p className="text-ink-secondary text-xs">{kind}</p>
        </div>
        <OpenButton path={file.path} />
      </>
    );
    return (
      <WindowFrame {...frame} toolbar bar={bar}>
        <MediaView key={read.url} kind={kind} name={name} url={read.url} bytes={read.bytes} onFit={onFit} />
      </WindowFrame>
    );
  }

  const bar = file && (
    <div className="ml-auto flex items-center gap-2">
      {isPreviewable(file.path) && <ToolbarSwitch label="Show as" options={MODES} chosen={mode} onChoose={onMode} />}
      <OpenButton path={file.path} />
    </div>
  );
  return (
    <WindowFrame {...frame} title={file ? `${name} — workspace` : "Code"} bar={bar}>
      <div className="grid size-full grid-cols-[auto_minmax(0,1fr)] grid-rows-[auto_minmax(0,1fr)_auto]">
        <div className="row-span-2 flex flex-col bg-panel text-ink-secondary *:p-3 *:-outline-offset-2 *:hover:text-ink">
          <button type="button" aria-label="Explorer" title="Explorer: the bot's files" onClick={onFiles}>
            <Files className="size-5" />
          </button>
          <button type="button" aria-label="Search files" title="Search the bot's files" onClick={onFiles}>
            <Search className="size-5" />
          </button>
        </div>
        <div className="flex h-8.5 bg-panel">
          {file && <FileTab name={name} isWriting={isWriting} onClose={frame.controls.onClose} />}
        </div>
        <div>
          {file ? (
            <EditorArea {...{ owner, file, read, content, lines, mode, isWriting }} />
          ) : (
            <EmptyEditor starting={starting} />
          )}
        </div>
        <div className="col-span-2 flex h-5.5 items-center gap-4 bg-(--portal-selection) px-3 text-sm text-white">
          <span className="mr-auto flex items-center gap-1">
            <GitBranch className="size-3" />
            main
          </span>
          <span>Ln {lines?.length ?? 1}, Col 1</span>
          <span>UTF-8</span>
          <span>{languageLabel(file?.path ?? "")}</span>
        </div>
      </div>
    </WindowFrame>
  );
}

function OpenButton({ path }: { readonly path: string }) {
  return (
    <button
      type="button"
      title="Open the real file in the workspace"
      className="rounded-sm bg-ink/10 px-2.5 py-0.5 text-sm hover:bg-ink/20"
      onClick={() => void openTouchedFile(path)}
    >
      Open
    </button>
  );
}

interface FileTabProps {
  readonly name: string;
  readonly isWriting: boolean;
  readonly onClose: () => void;
}

function FileTab({ name, isWriting, onClose }: FileTabProps) {
  return (
    <div className="flex min-w-0 items-center gap-2 bg-(--portal-window) px-3">
      <FileTypeIcon name={name} className="size-3.5" />
      <span className="truncate">{name}</span>
      {isWriting ? (
        <span role="img" aria-label="Being written" className="m-0.75 size-2 flex-none rounded-full bg-ink" />
      ) : (
        <button type="button" aria-label={`Close ${name}`} title="Close" className="hover:bg-raised" onClick={onClose}>
          <X className="size-3.5" />
        </button>
      )}
    </div>
  );
}
