import { Check, Copy, Download, Globe, History, Link2Off, RotateCcw, Shrink } from "lucide-react";
import { type MouseEvent, type ReactNode, useState } from "react";
import { tryCopyText } from "@/lib/clipboard/copy-text";
import { returnFocusToComposer } from "@/lib/drafts/focus-composer";
import { saveFile } from "@/lib/files/save-file";
import { type MessageKey, translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";
import type { ThreadShare } from "@/lib/records/share";
import { detectPreviewTargets, previewTargetLabel } from "@/lib/workspace/preview-target";
import { useDispatch } from "@/store";
import { IconButton, MenuItem, MenuSection, PopoverMenu, Spinner, useBriefValue } from "@/ui";
import type { MenuItemProps } from "@/ui/menu-item";
import type { PopoverProps } from "@/ui/popover";
import { buildThreadMarkdown, transcriptFileName } from "./thread-markdown";
import {
  type CompactState,
  SHARE_SITE_TITLE,
  type SharedThread,
  shareAddress,
  type ThreadSharing,
  useThreadSharing,
} from "./use-thread-sharing";

export interface ShareMenuContent {
  readonly title: string;
  /** The messages to export: the whole branch that is on screen. */
  readonly messages: readonly ChatMessage[];
  /** The id of the thread, if it has older messages that are not loaded yet. */
  readonly partialThreadId?: string;
  readonly botName?: string;
  readonly isGroup?: boolean;
  /** The bot thread to compact and share. Without it, the menu only exports. */
  readonly share?: SharedThread;
}

interface ShareMenuPanelProps extends ShareMenuContent {
  readonly popover: Pick<PopoverProps, "id" | "open" | "anchor" | "onClose">;
}

const MARKDOWN_COPIED_SHOWN_MS = 2000;

const COMPACT_TITLES = {
  idle: "chat.share.compact",
  busy: "chat.share.compacting",
  done: "chat.share.compacted",
  failed: "chat.share.compactFailed",
} as const satisfies Readonly<Record<CompactState, MessageKey>>;

export function ShareMenuPanel({ popover, share, ...content }: ShareMenuPanelProps) {
  return (
    <PopoverMenu label={translate("chat.share.options")} align="end" width={320} {...popover}>
      {share && <ThreadSections messages={content.messages} thread={share} />}
      <ExportSection content={content} onDownloaded={popover.onClose} />
    </PopoverMenu>
  );
}

function ThreadSections({ messages, thread }: Pick<ShareMenuContent, "messages"> & { readonly thread: SharedThread }) {
  const sharing = useThreadSharing(thread);
  const { compactState, pending, errors, shares } = sharing;
  const { loaded } = shares;
  const services = detectPreviewTargets(messages);
  return (
    <>
      <MenuSection title={translate("chat.share.thread")}>
        <RequestItem
          icon={compactState === "busy" ? <Spinner /> : <Shrink />}
          title={translate(COMPACT_TITLES[compactState])}
          detail={translate("chat.share.compactDetail")}
          hint={translate("chat.share.compactHint")}
          disabled={compactState === "busy"}
          onClick={sharing.compact}
        />
      </MenuSection>
      <MenuSection title={translate("chat.share.title")}>
        {services.length === 0 && <Note>{translate("chat.share.nothing")}</Note>}
        {services.map((service) => (
          <RequestItem
            key={service.port}
            icon={pending === String(service.port) ? <Spinner /> : <Globe />}
            title={SHARE_SITE_TITLE}
            detail={previewTargetLabel(service)}
            disabled={pending !== undefined}
            onClick={() => sharing.shareSite(service)}
          />
        ))}
      </MenuSection>
      {[...errors, ...(loaded.status === "failed" ? [loaded.reason] : [])].map((error) => (
        <p key={error} role="alert" className="wrap-break-word m-1 rounded-sm bg-danger-tint px-2 py-1.5 text-sm">
          {error}
        </p>
      ))}
      {loaded.status === "failed" && (
        <MenuItem icon={<RotateCcw />} title={translate("common.tryAgain")} onClick={shares.reload} />
      )}
      {loaded.value?.shares.map((entry) => (
        <ShareEntry key={entry.id} share={entry} sharing={sharing} />
      ))}
    </>
  );
}

/** Uses `aria-disabled` while its request runs, because a `disabled` item would lose keyboard focus. */
function RequestItem({ disabled, onClick, ...itemProps }: MenuItemProps) {
  return (
    <MenuItem
      aria-disabled={disabled}
      className="aria-disabled:opacity-45"
      onClick={disabled ? undefined : onClick}
      {...itemProps}
    />
  );
}

function ShareEntry({ share, sharing }: { readonly share: ThreadShare; readonly sharing: ThreadSharing }) {
  const { id, label, previewUrl } = share;
  const address = shareAddress(share);
  async function revoke({ currentTarget }: MouseEvent) {
    const menu = currentTarget.closest<HTMLElement>('[role="menu"]');
    await sharing.revoke(id);
    // The entry of a revoked link unmounts while it contains the focus.
    menu?.focus();
  }
  return (
    <div className="m-1 flex items-center rounded-sm bg-inset py-1.5 pr-1 pl-2.5">
      <div className="min-w-0 flex-1">
        <p className="truncate text-sm">{previewUrl ? `Site · ${label}` : "Conversation · read-only"}</p>
        <p title={address} className="select-all truncate font-mono text-ink-secondary text-xs">
          {address.replace(/^\w+:\/\//, "")}
        </p>
      </div>
      <IconButton
        role="menuitem"
        icon={sharing.copiedLink === address ? <Check className="text-success" /> : <Copy />}
        label={`Copy link for ${label}`}
        onClick={() => sharing.copyLink(address)}
      />
      <IconButton
        role="menuitem"
        icon={<Link2Off />}
        label={`Revoke link for ${label}`}
        busy={sharing.pending === id}
        onClick={revoke}
      />
    </div>
  );
}

interface ExportSectionProps {
  readonly content: Omit<ShareMenuContent, "share">;
  readonly onDownloaded: () => void;
}

function ExportSection({ content, onDownloaded }: ExportSectionProps) {
  const [isCopied, showCopied] = useBriefValue<boolean>(MARKDOWN_COPIED_SHOWN_MS);
  const [hasCopyFailed, setCopyFailed] = useState(false);
  const dispatch = useDispatch();
  const { partialThreadId: threadId } = content;
  async function copyMarkdown({ detail }: MouseEvent) {
    const isPointer = detail > 0;
    if (isPointer) returnFocusToComposer();
    const succeeded = await tryCopyText(buildThreadMarkdown(content));
    showCopied(succeeded);
    setCopyFailed(!succeeded);
  }
  function downloadMarkdown() {
    const file = new Blob([buildThreadMarkdown(content)], { type: "text/markdown;charset=utf-8" });
    saveFile(file, transcriptFileName(content.title));
    onDownloaded();
  }
  return (
    <MenuSection title={translate("chat.share.export")}>
      {content.messages.length === 0 ? (
        <Note>{translate("chat.share.empty")}</Note>
      ) : (
        <>
          <MenuItem
            icon={isCopied ? <Check className="text-success" /> : <Copy />}
            title={translate(isCopied ? "chat.share.copied" : "chat.share.copyMarkdown")}
            onClick={copyMarkdown}
          />
          {hasCopyFailed && <Note>{translate("chat.share.copyFailed")}</Note>}
          <MenuItem icon={<Download />} title={translate("chat.share.download")} onClick={downloadMarkdown} />
          {threadId !== undefined && (
            <MenuItem
              icon={<History />}
              title={translate("chat.loadEarlier")}
              onClick={() => dispatch({ type: "loadOlderMessages", threadId })}
            />
          )}
        </>
      )}
    </MenuSection>
  );
}

function Note({ children }: { readonly children: ReactNode }) {
  return <p className="px-2 pt-0.5 pb-1.5 text-ink-secondary text-sm">{children}</p>;
}
