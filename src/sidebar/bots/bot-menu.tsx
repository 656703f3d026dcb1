import {
  Activity,
  Archive,
  Copy,
  Fingerprint,
  FolderPlus,
  Mail,
  MessageSquarePlus,
  Pencil,
  Pin,
  PinOff,
  Trash2,
  Users,
  Zap,
} from "lucide-react";
import { OpenInCodeAppItem } from "@/code";
import { copyText } from "@/lib/clipboard/copy-text";
import { translate } from "@/lib/language/translate";
import { useShowThreads } from "@/lib/layout/show-threads";
import { kickThread } from "@/lib/threads/kick-thread";
import { useAppStore, useDispatch } from "@/store";
import { FloatingMenu, MenuItem, MenuSeparator, Spinner } from "@/ui";
import { closeMenuBefore, type OpenMenu } from "@/ui/use-row-menu";
import { showActivityPanel } from "../activity/show-activity";
import { archiveBlockedReason } from "../archive/archivable-bot";
import { useSidebar } from "../sidebar-context";

export interface BotMenuProps extends OpenMenu {
  readonly botId: string;
  readonly onNewFolder: () => void;
}

export function BotMenu({ botId, onNewFolder, at, opener, onClose }: BotMenuProps) {
  const dispatch = useDispatch();
  const { open } = useSidebar();
  const showsThreads = useShowThreads();
  const bot = useAppStore(({ bots }) => bots.find(({ id }) => id === botId));
  const blockedReason = useAppStore(({ bots }) => archiveBlockedReason(bots, botId));
  const isDeleting = useAppStore(({ deletingBots }) => deletingBots[botId] === true);
  if (!bot) return null;
  const { name, threadId, pinned } = bot;

  const choose = closeMenuBefore(onClose);
  function restartThread() {
    kickThread(botId, threadId).catch((error: Error) => dispatch({ type: "error", message: error.message }));
  }
  return (
    <FloatingMenu
      at={at}
      opener={opener}
      data-bot-menu
      label={translate("sidebar.bot.actions", { name })}
      width={248}
      onClose={onClose}
    >
      {showsThreads && (
        <>
          <MenuItem
            compact
            icon={<MessageSquarePlus />}
            title={translate("task.newShort")}
            onClick={choose(() => dispatch({ type: "newTask", botId }))}
          />
          <MenuItem compact icon={<FolderPlus />} title={translate("folder.new")} onClick={choose(onNewFolder)} />
          <MenuSeparator />
        </>
      )}
      <MenuItem
        compact
        icon={<Activity />}
        title={translate("activity.show")}
        onClick={choose(() => showActivityPanel(botId))}
      />
      <MenuItem
        compact
        icon={<Zap />}
        title={translate("kick.label")}
        hint={translate("kick.hint")}
        onClick={choose(restartThread)}
      />
      <MenuItem
        compact
        icon={pinned ? <PinOff /> : <Pin />}
        title={translate(pinned ? "sidebar.bot.unpin" : "sidebar.bot.pin")}
        onClick={choose(() => dispatch({ type: "updateBot", botId, patch: { pinned: !pinned } }))}
      />
      <MenuItem
        compact
        icon={<Users />}
        title={translate("sidebar.bot.moveToSection")}
        onClick={choose(() => open({ kind: "bot-team", botId, at }))}
      />
      <MenuItem
        compact
        icon={<Mail />}
        title={translate("sidebar.bot.markUnread")}
        disabled={!threadId}
        onClick={choose(() => dispatch({ type: "markUnread", botId }))}
      />
      <MenuSeparator />
      <MenuItem
        compact
        icon={<Pencil />}
        title={translate("sidebar.bot.editProfile")}
        onClick={choose(() => {
          dispatch({ type: "select", id: botId });
          dispatch({ type: "toggleSettings", open: true, section: "identity" });
        })}
      />
      <MenuItem
        compact
        icon={<Copy />}
        title={translate("sidebar.bot.duplicate")}
        onClick={choose(() => dispatch({ type: "duplicateBot", botId }))}
      />
      <MenuItem
        compact
        icon={<Fingerprint />}
        title={translate("sidebar.copyConversationId")}
        disabled={!threadId}
        onClick={choose(() => copyText(threadId))}
      />
      <OpenInCodeAppItem botId={botId} onChosen={onClose} />
      <MenuSeparator />
      <MenuItem
        compact
        icon={<Archive />}
        title={translate("sidebar.bot.archive")}
        hint={blockedReason}
        disabled={blockedReason !== undefined}
        onClick={choose(() => open({ kind: "archive-bot", botId }))}
      />
      <MenuItem
        compact
        danger
        icon={isDeleting ? <Spinner /> : <Trash2 />}
        title={translate(isDeleting ? "sidebar.bot.deleteChecking" : "sidebar.bot.removeFromOrvane")}
        hint={isDeleting ? translate("sidebar.bot.deleteCheckingTitle") : undefined}
        disabled={isDeleting}
        aria-busy={isDeleting || undefined}
        onClick={choose(() => open({ kind: "delete-bot", botId }))}
      />
    </FloatingMenu>
  );
}
