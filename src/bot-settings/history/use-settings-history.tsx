import { useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import type { SettingsHistory } from "@/lib/records/bot-profile";
import { useStore } from "@/store";
import { ErrorLine, ModalShell } from "@/ui";
import { botPath, useBotResource } from "../bot-api";

interface Rollback {
  readonly id: string;
  readonly expectedRevision: string;
}

/** The maximum number of changes that the history lists. */
export const HISTORY_LIMIT = 100;

/**
 * Loads the history of the bot's open thread and runs confirmed rollbacks. Render `rollbackUi`: it holds the
 * confirmation and the error.
 */
export function useSettingsHistory({ id: botId, threadId, busy }: Bot) {
  const store = useStore();
  const { loaded, reload } = useBotResource<SettingsHistory>(
    botId,
    `history?limit=${HISTORY_LIMIT}&threadId=${encodeURIComponent(threadId)}`,
    { reloadKey: busy }, // each turn adds to the history
  );
  const { value: history } = loaded;
  const rollback = useAction({
    key: `history rollback ${botId}`,
    title: "Restore previous instructions",
    fallbackError: "Couldn't undo that change.",
  });
  const [pendingRollback, setPendingRollback] = useState<Rollback>();

  function rollBack(json: Rollback) {
    setPendingRollback(undefined);
    void rollback.run(async () => {
      await store.flushBotPatches(botId);
      await fetchLocalApi(botPath(botId, "history/rollback"), { method: "POST", json }).finally(reload);
    });
  }

  return {
    loaded,
    reload,
    rollingBack: rollback.isRunning || !history,
    onRollback: (id: string) => setPendingRollback(history && { id, expectedRevision: history.revision }),
    rollbackUi: (
      <>
        <ErrorLine text={rollback.error} />
        {pendingRollback && (
          <ModalShell
            open
            tone="neutral"
            title="Restore previous instructions?"
            body="Replaces current SOUL with the version before this change. Current version stays in History."
            confirmLabel="Restore instructions"
            onCancel={() => setPendingRollback(undefined)}
            onConfirm={() => rollBack(pendingRollback)}
          />
        )}
      </>
    ),
  };
}
