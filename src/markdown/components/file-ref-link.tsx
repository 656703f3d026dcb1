import { FolderOpen } from "lucide-react";
import { type ReactNode, use } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { showLinkedFile } from "@/lib/files/show-in-folder";
import { translate } from "@/lib/language/translate";
import { useLanguage } from "@/lib/language/use-language";
import { canShowInFolder } from "@/lib/links/local-path";
import { useAction } from "@/lib/local-api/use-action";
import { DownloadIcon, useMessageFileDownload } from "@/media";
import { InlineButton, Tooltip } from "@/ui";
import { BUSY_PROPS } from "@/ui/button";
import { MarkdownContext } from "../markdown-context";

export interface FileRefLinkProps {
  readonly path: string;
  readonly children: ReactNode;
}

/**
 * A link that downloads a file from the bot's computer, or shows a file of this computer in its folder. The file is
 * fetched through a message: without one, this renders plain text.
 */
export function FileRefLink({ path, children }: FileRefLinkProps) {
  const { message, isFile } = use(MarkdownContext);
  const { download, save } = useMessageFileDownload(path, message);
  const isShowable = canShowInFolder(path) && desktopBridge()?.showInFolder !== undefined;
  if (!message) {
    return (
      <span title={isFile ? path : "Unavailable legacy file reference"} className="text-ink-secondary">
        {children}
      </span>
    );
  }
  return (
    // `relative` puts the link above the icon of a file link right before it, which would otherwise take its clicks.
    <span dir="ltr" className="relative [unicode-bidi:isolate]">
      <InlineButton
        title={translate(isShowable ? "chat.showInFolder" : "chat.saveCopy")}
        onClick={() => void save()}
        className="group/file cursor-pointer break-words text-accent-text underline decoration-accent-text/40 underline-offset-3 transition-colors hover:decoration-accent-text"
        {...(download.state === "saving" && BUSY_PROPS)}
      >
        {children}
        {download.state !== "idle" ? (
          <DownloadIcon state={download.state} className="ms-1 inline size-3.5 align-[-0.15em]" />
        ) : isShowable ? null : (
          // The icon appears on hover, over the text after the link, so that the line does not move. If the link is
          // followed by the button that shows the file in its folder, there is no icon, because it would cover the
          // button.
          <span className="relative pointer-fine:inline-block pointer-fine:w-0 pointer-fine:opacity-0 pointer-fine:transition-opacity pointer-fine:group-hover/file:opacity-100 pointer-fine:group-focus-visible/file:opacity-100">
            <DownloadIcon
              state="idle"
              className="ms-1 inline size-3.5 align-[-0.15em] pointer-fine:absolute pointer-fine:start-0.5 pointer-fine:bottom-0 pointer-fine:ms-0 pointer-fine:size-4.5 pointer-fine:rounded-xs pointer-fine:bg-raised pointer-fine:p-0.5"
            />
          </span>
        )}
      </InlineButton>
      {isShowable && <ShowInFolder path={path} />}
      <span role={download.state === "failed" ? "alert" : "status"} className="text-base text-ink-secondary">
        {download.state === "saving" && " Saving…"}
        {download.state === "saved" && <span title={download.name}> Saved</span>}
        {download.state === "failed" && <span className="text-danger"> {download.reason}</span>}
      </span>
    </span>
  );
}

/**
 * The button that shows a file in its folder. Render it only if the file may be on the computer on which the app runs.
 */
function ShowInFolder({ path }: { readonly path: string }) {
  useLanguage();
  const { run, error } = useAction();
  const label = translate("chat.showInFolder");
  return (
    <>
      <Tooltip text={label}>
        <button
          type="button"
          aria-label={label}
          onClick={() => void run(() => showLinkedFile(path))}
          className="ms-1 rounded-xs p-0.5 align-middle text-ink-secondary transition-colors hover:bg-raised hover:text-ink"
        >
          <FolderOpen className="size-3.5" />
        </button>
      </Tooltip>
      {error && (
        <span role="alert" className="text-base text-danger">
          {" "}
          {error}
        </span>
      )}
    </>
  );
}
