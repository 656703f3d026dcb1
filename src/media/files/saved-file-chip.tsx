import type { AttachedFile } from "@/lib/attachments/attachment-tags";
import type { MessageRef } from "@/lib/attachments/message-file";
import { translate } from "@/lib/language/translate";
import { FileName, FileTypeIcon } from "@/ui";
import { BUSY_PROPS } from "@/ui/button";
import { classNames } from "@/ui/class-names";
import { isUploadPath } from "../media-kinds";
import { DownloadIcon } from "./download-icon";
import { type Download, useMessageFileDownload } from "./use-message-file-download";

/** A file that is attached to a message or linked from it. */
export interface MessageFile extends AttachedFile {
  /** True if the file comes from a link in the text. */
  readonly linked?: boolean;
}

export interface SavedFileChipProps {
  readonly file: MessageFile;
  readonly message?: MessageRef;
}

/** A chip that downloads one of a message's files. */
export function SavedFileChip({ file, message }: SavedFileChipProps) {
  const { path, name } = file;
  const { download, save } = useMessageFileDownload(path, message, name);
  const { state } = download;
  const isOnOwnComputer = !canDownload(file);
  if (!message || isOnOwnComputer) {
    return (
      <span
        title={isOnOwnComputer ? path : translate("attach.legacyFile", { name })}
        className={classNames(CHIP_CLASSES, "text-ink-secondary")}
      >
        <FileTypeIcon name={name} />
        <FileName name={name} className="flex-1" />
        {!isOnOwnComputer && <span className="text-sm">{translate("attach.unavailable")}</span>}
      </span>
    );
  }
  return (
    <div className="flex min-w-0 max-w-full flex-col items-start gap-1">
      <button
        type="button"
        aria-label={translate(state === "failed" ? "attach.retrySaveAria" : "attach.saveAria", { name })}
        title={state === "saved" ? translate("attach.savedTo", { path: download.name }) : name}
        onClick={() => void save()}
        className={classNames(
          CHIP_CLASSES,
          "group/file transition-colors enabled:active:bg-raised-hover enabled:hover:bg-raised",
        )}
        {...(state === "saving" && BUSY_PROPS)}
      >
        {state === "idle" ? (
          <>
            <FileTypeIcon
              name={name}
              className="group-hover/file:hidden group-focus-visible/file:hidden pointer-coarse:hidden"
            />
            <DownloadIcon
              state={state}
              className="hidden group-hover/file:block group-focus-visible/file:block pointer-coarse:block"
            />
          </>
        ) : (
          <DownloadIcon state={state} />
        )}
        <FileName name={name} className="flex-1" />
      </button>
      <DownloadStatus download={download} />
    </div>
  );
}

const CHIP_CLASSES = "flex h-button max-w-full min-w-0 items-center gap-2 rounded-md border px-2.5 text-base";

function DownloadStatus({ download }: { readonly download: Download }) {
  switch (download.state) {
    case "idle":
      return null;
    case "saving":
      return <StatusLine>{translate("attach.downloading")}</StatusLine>;
    case "saved":
      return <StatusLine>{translate("attach.downloaded")}</StatusLine>;
    case "failed":
      return (
        <p role="alert" className="wrap-break-word px-2.5 text-danger text-sm">
          {download.reason}
        </p>
      );
  }
}

function StatusLine({ children }: { readonly children: string }) {
  return (
    <p role="status" className="px-2.5 text-ink-secondary text-sm">
      {children}
    </p>
  );
}

/**
 * Whether the file can be downloaded. Any other path is on the user's own computer, where a bot that works there reads
 * files that can't be uploaded, such as raw photos.
 */
function canDownload({ path, private: isPrivate, linked }: MessageFile): boolean {
  return isPrivate || linked || isUploadPath(path);
}
