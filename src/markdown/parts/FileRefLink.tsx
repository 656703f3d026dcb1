import { FolderOpen } from "lucide-react";
import { type ReactNode, use } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { Tooltip } from "@/ui";
import { MarkdownContext } from "../markdown-context";
import { canShowInFolder } from "../source/markdown-url";

export interface FileRefLinkProps {
  readonly path: string;
  readonly children: ReactNode;
}

/** A file on the bot's computer that a text names. A text without its message cannot reach it. */
export function FileRefLink({ path, children }: FileRefLinkProps) {
  const { message } = use(MarkdownContext);
  const showInFolder = canShowInFolder(path) ? desktopBridge()?.showInFolder : undefined;
  const label = translate("chat.showInFolder");
  return (
    <span dir="ltr" className="text-ink-secondary [unicode-bidi:isolate]">
      <span title={message ? path : "Unavailable legacy file reference"}>{children}</span>
      {message && showInFolder && (
        <Tooltip text={label}>
          <button
            type="button"
            aria-label={label}
            onClick={() => void showInFolder(path)}
            className="ms-1 rounded-xs p-0.5 align-middle transition-colors hover:bg-raised hover:text-ink"
          >
            <FolderOpen className="size-3.5" />
          </button>
        </Tooltip>
      )}
    </span>
  );
}
