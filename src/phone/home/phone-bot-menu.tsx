import { Archive, Copy, Mail, MailOpen, MessageSquarePlus, Pencil, Pin, PinOff, Trash2, Zap } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { haptic } from "@/lib/phone/haptic";
import { phoneNav } from "@/lib/phone/phone-nav";
import type { Bot } from "@/lib/records/bot";
import { kickThread } from "@/lib/threads/kick-thread";
import { confirmBotAction } from "@/sidebar";
import { useAppStore, useStore } from "@/store";
import { BottomSheet, Button, ListRow } from "@/ui";
import { MoveToTeam } from "../sheets/team-sheets";
import { unreadThreadIds } from "./bot-preview";

export interface PhoneBotMenuProps {
  readonly botId: string;
  readonly teams: readonly string[];
  readonly onClose: () => void;
}

export function PhoneBotMenu({ botId, teams, onClose }: PhoneBotMenuProps) {
  const bot = useAppStore(({ bots }) => bots.find(({ id }) => id === botId));
  const [question, setQuestion] = useState<"archive" | "delete">();
  if (!bot) return null;
  return question ? (
    <ConfirmSheet bot={bot} action={question} onCancel={() => setQuestion(undefined)} onClose={onClose} />
  ) : (
    <MenuSheet bot={bot} teams={teams} onAsk={setQuestion} onClose={onClose} />
  );
}

interface MenuSheetProps extends Omit<PhoneBotMenuProps, "botId"> {
  readonly bot: Bot;
  readonly onAsk: (question: "archive" | "delete") => void;
}

function MenuSheet({ bot, teams, onAsk, onClose }: MenuSheetProps) {
  const { id: botId, threadId, pinned } = bot;
  const { dispatch } = useStore();
  const closeAndRun = (act: () => void) => () => {
    onClose();
    act();
  };
  const showError = (message: string) => dispatch({ type: "error", message });

  function startThread() {
    dispatch({ type: "select", id: botId });
    dispatch({ type: "newTask", botId });
    phoneNav.openChat();
  }
  function editProfile() {
    dispatch({ type: "select", id: botId });
    dispatch({ type: "toggleSettings", open: true });
  }
  async function markAllRead() {
    try {
      for (const unreadId of unreadThreadIds(bot)) {
        await fetchLocalApi(`/api/bots/${encodeURIComponent(botId)}/read`, {
          method: "POST",
          json: { threadId: unreadId },
        });
        dispatch({ type: "threadRead", botId, threadId: unreadId });
      }
    } catch (error) {
      const reason = error instanceof Error ? error.message : "";
      showError([translate("sidebar.bot.markAllReadFailed"), reason].filter(Boolean).join(" "));
    }
  }
  const restartThread = () => void kickThread(botId, threadId).catch((error: Error) => showError(error.message));
  return (
    <BottomSheet open title={bot.name} onClose={onClose}>
      <ListRow icon={<MessageSquarePlus />} label={translate("task.newShort")} onClick={closeAndRun(startThread)} />
      <ListRow icon={<Pencil />} label={translate("sidebar.bot.editProfile")} onClick={closeAndRun(editProfile)} />
      <ListRow
        icon={pinned ? <PinOff /> : <Pin />}
        label={translate(pinned ? "sidebar.bot.unpin" : "sidebar.bot.pin")}
        onClick={closeAndRun(() => dispatch({ type: "updateBot", botId, patch: { pinned: !pinned } }))}
      />
      <ListRow
        icon={<Mail />}
        label={translate("sidebar.bot.markUnread")}
        onClick={closeAndRun(() => dispatch({ type: "markUnread", botId }))}
      />
      {unreadThreadIds(bot).length > 0 && (
        <ListRow
          icon={<MailOpen />}
          label={translate("sidebar.bot.markAllRead")}
          onClick={closeAndRun(() => void markAllRead())}
        />
      )}
      <MoveToTeam bot={bot} teams={teams} onDone={onClose} />
      <hr className="mx-3 my-1 border-hairline" />
      <ListRow
        icon={<Zap />}
        label={translate("kick.label")}
        hint={translate("kick.hint")}
        onClick={closeAndRun(restartThread)}
      />
      <ListRow
        icon={<Copy />}
        label={translate("sidebar.bot.duplicate")}
        onClick={closeAndRun(() => dispatch({ type: "duplicateBot", botId }))}
      />
      <ListRow icon={<Archive />} label={translate("sidebar.bot.archive")} onClick={() => onAsk("archive")} />
      <ListRow
        icon={<Trash2 className="text-danger" />}
        label={<span className="text-danger">{translate("phone.bot.delete")}</span>}
        onClick={() => onAsk("delete")}
      />
    </BottomSheet>
  );
}

interface ConfirmSheetProps {
  readonly bot: Bot;
  readonly action: "archive" | "delete";
  readonly onCancel: () => void;
  readonly onClose: () => void;
}

function ConfirmSheet({ bot: { id: botId, name }, action, onCancel, onClose }: ConfirmSheetProps) {
  const { dispatch } = useStore();
  const { title, body, confirmLabel, tone } = confirmBotAction(action, name);
  async function archiveBot() {
    const path = `/api/bots/${encodeURIComponent(botId)}`;
    try {
      const { bot } = await fetchLocalApi<{ bot: Bot }>(path, { method: "PATCH", json: { hidden: true } });
      dispatch({ type: "botPatched", bot });
    } catch (error) {
      dispatch({ type: "error", message: error instanceof Error ? error.message : String(error) });
    }
  }
  function deleteOrArchive() {
    haptic("medium");
    onClose();
    if (action === "delete") dispatch({ type: "deleteBot", botId });
    else void archiveBot();
  }
  return (
    <BottomSheet open onClose={onClose}>
      <div className="flex flex-col gap-3 px-3 pt-1 pb-3">
        <h2 className="wrap-break-word font-semibold text-xl">{title}</h2>
        <p className="wrap-break-word text-ink-secondary">{body}</p>
        <div className="flex justify-end gap-2 pt-1">
          <Button size="large" onClick={onCancel}>
            {translate("common.cancel")}
          </Button>
          <Button size="large" variant={tone === "danger" ? "danger" : "accent"} onClick={deleteOrArchive}>
            {confirmLabel}
          </Button>
        </div>
      </div>
    </BottomSheet>
  );
}
