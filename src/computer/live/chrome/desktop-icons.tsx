import { ArrowUp } from "lucide-react";
import { useState } from "react";
import { UPLOADS_DIR } from "@/lib/attachments/uploads-folder";
import { countOf } from "@/lib/text/count-of";
import { classNames } from "@/ui/class-names";
import type { WorkspaceEntry } from "../../files/workspace-requests";
import { isProduced } from "../activity/file-ops";
import { zoravarFolderOf } from "../activity/file-tables";
import type { FolderJump } from "../desktop/desktop-state";
import type { Desktop } from "../desktop/use-desktop";
import { FileManagerArt } from "../parts/artwork";

interface DesktopIconsProps {
  readonly desktop: Desktop;
  readonly uploads: readonly WorkspaceEntry[];
}

/** The icons on the desktop: one folder per kind of file that the bot has made, and one for the uploads. */
export function DesktopIcons({ desktop: { scene, files, folders, dispatch }, uploads }: DesktopIconsProps) {
  const [picked, setPicked] = useState<string>();
  const freshest = scene.recents.find(isProduced);
  const uploadCount = uploads.filter((upload) => !files.some(({ path }) => path === upload.path)).length;
  const iconProps = (name: string, jump: FolderJump) => ({
    name,
    picked: picked === name,
    onPick: () => setPicked(name),
    onOpen: () => dispatch({ type: "jump", jump }),
  });
  return (
    <div
      className="absolute inset-0 flex flex-col flex-wrap-reverse content-start gap-2 px-2 pt-10 pb-24"
      onPointerDown={({ target, currentTarget }) => target === currentTarget && setPicked(undefined)}
    >
      {folders.map(({ name, files }) => (
        <ZoravarFolderIcon
          key={name}
          {...iconProps(name, { place: name })}
          count={files.length}
          fresh={!!freshest && zoravarFolderOf(freshest.path) === name}
        />
      ))}
      {uploadCount > 0 && (
        <ZoravarFolderIcon
          {...iconProps("Uploads", { place: "workspace", path: UPLOADS_DIR })}
          count={uploadCount}
          uploads
        />
      )}
    </div>
  );
}

interface ZoravarFolderIconProps {
  readonly name: string;
  readonly count: number;
  readonly fresh?: boolean;
  readonly picked: boolean;
  readonly uploads?: boolean;
  readonly onPick: () => void;
  readonly onOpen: () => void;
}

function ZoravarFolderIcon({ name, count, fresh, picked, uploads, onPick, onOpen }: ZoravarFolderIconProps) {
  return (
    <button
      type="button"
      title={`${name}: ${countOf(count, "file")}. Double-click to open.`}
      className="portal-rise flex w-24 flex-col items-center gap-1 rounded-md text-white"
      // A click from the keyboard has no click count.
      onClick={({ detail }) => (detail === 0 ? onOpen() : onPick())}
      onDoubleClick={onOpen}
    >
      <span className={classNames("relative rounded-md p-1", picked && "bg-black/35 ring ring-white/35")}>
        <FileManagerArt size={60} />
        {uploads && <ArrowUp className="absolute bottom-4.5 left-6.5 stroke-3" />}
        <span className="absolute top-0 -right-1 min-w-5 rounded-full bg-(--portal-badge) px-1.5 font-semibold text-sm/5">
          {count}
        </span>
        {fresh && (
          <span
            role="img"
            aria-label="New file"
            className="absolute bottom-2 left-1 size-3 animate-breathe rounded-full bg-(--portal-light-zoom) ring-2 ring-white"
          />
        )}
      </span>
      <span className={classNames("line-clamp-2 rounded-xs px-1.5 font-medium", picked && "bg-(--portal-selection)")}>
        {name}
      </span>
    </button>
  );
}
