import { Trash2, Undo2 } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { showNotice } from "@/lib/notices/notices";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { useAppStore, useStore } from "@/store";
import { Button, Dialog, ErrorLine, IconButton, ModalShell } from "@/ui";
import { confirmBotAction } from "../bots/confirm-bot-action";
import { restoreBot, restoreBots } from "./archive-bots";

/** Lists archived bots to restore or delete permanently. Closes when none are left. */
export function ArchivedBotsDialog({ onClose }: { readonly onClose: () => void }) {
  const store = useStore();
  const bots = useAppStore((state) => state.bots.filter(({ hidden }) => hidden));
  const deleting = useAppStore(({ deletingBots }) => deletingBots);
  /** `restoringIds` are the bots of the last restore; `botsToDelete` are those awaiting delete confirmation. */
  const [restoringIds, setRestoringIds] = useState<readonly string[]>([]);
  const [botsToDelete, setBotsToDelete] = useState<readonly Bot[]>([]);
  const { run, isRunning, error } = useAction({ title: translate("sidebar.archived.restore") });
  const isBusy = isRunning || bots.some(({ id }) => deleting[id]);

  const close = useEffectEvent(onClose);
  const isEmpty = bots.length === 0;
  useEffect(() => {
    if (isEmpty) close();
  }, [isEmpty]);

  function restoreChosenBots(wanted: readonly Bot[]) {
    setRestoringIds(wanted.map(({ id }) => id));
    const [only, ...others] = wanted;
    const isOne = only && others.length === 0;
    void run(async () => showNotice(await (isOne ? restoreBot(store, only) : restoreBots(store, wanted))));
  }
  function deleteChosenBots() {
    setBotsToDelete([]);
    for (const { id: botId } of botsToDelete) store.dispatch({ type: "deleteBot", botId });
  }

  return (
    <Dialog
      wide
      title={translate("sidebar.archived.title")}
      description={translate("sidebar.archived.subtitle")}
      closeLabel={translate("sidebar.archived.close")}
      onClose={() => !isBusy && onClose()}
      footer={
        <>
          <Button
            size="large"
            variant="plain"
            className="text-danger!"
            disabled={isBusy}
            onClick={() => setBotsToDelete(bots)}
          >
            {translate("sidebar.archived.deleteAll")}
          </Button>
          {bots.length > 1 && (
            <Button
              size="large"
              busy={isRunning && restoringIds.length > 1}
              disabled={isBusy}
              onClick={() => restoreChosenBots(bots)}
            >
              {translate("sidebar.archived.restoreAll")}
            </Button>
          )}
        </>
      }
    >
      <p className="mb-1 text-ink-secondary text-sm">{translate("sidebar.archived.count", { count: bots.length })}</p>
      <ul>
        {bots.map((bot) => (
          <li key={bot.id} className="flex min-h-14 items-center gap-3">
            <BotAvatar bot={bot} size={42} label="" state="happy" animated={false} />
            <span className="min-w-0 flex-1">
              <span className="block truncate font-medium">{bot.name}</span>
              <span className="block truncate text-ink-secondary text-sm">
                {bot.title || translate("sidebar.archived.botFallback")}
              </span>
            </span>
            <Button
              icon={<Undo2 />}
              busy={isRunning && restoringIds.includes(bot.id)}
              disabled={isBusy}
              onClick={() => restoreChosenBots([bot])}
            >
              {translate("sidebar.archived.restore")}
            </Button>
            <IconButton
              icon={<Trash2 />}
              label={translate("sidebar.archived.deleteAria", { name: bot.name })}
              className="text-danger!"
              busy={deleting[bot.id]}
              disabled={isBusy}
              onClick={() => setBotsToDelete([bot])}
            />
          </li>
        ))}
      </ul>
      <ErrorLine text={error} />
      <ModalShell
        open={botsToDelete.length > 0}
        {...deleteAllConfirmText(botsToDelete)}
        icon={<Trash2 className="size-5" />}
        onCancel={() => setBotsToDelete([])}
        onConfirm={deleteChosenBots}
      />
    </Dialog>
  );
}

function deleteAllConfirmText([first, ...others]: readonly Bot[]) {
  if (first && others.length === 0) return confirmBotAction("delete", first.name);
  return {
    title: translate("sidebar.archived.deleteAllTitle"),
    body: translate("sidebar.archived.deleteAllBody"),
    confirmLabel: translate("sidebar.archived.deleteAll"),
  };
}
