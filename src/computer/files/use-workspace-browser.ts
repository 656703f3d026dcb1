import { type RefObject, useEffect, useRef, useState } from "react";
import { onComputerAction } from "@/lib/computer/computer-actions";
import { useObservable } from "@/lib/observable/observable";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import type { Bot } from "@/lib/records/bot";
import { OPEN_WORKSPACE_FILE_EVENT, takePendingWorkspaceFile } from "@/lib/workspace/open-file";
import { WorkspaceBrowser } from "./workspace-browser";

const BUSY_POLL_MS = 5000;
const IDLE_POLL_MS = 20_000;

/** A browser for the bot's current thread that stays up to date while `view` is visible. */
export function useWorkspaceBrowser(
  { id: botId, threadId, busy }: Pick<Bot, "id" | "threadId" | "busy">,
  view: RefObject<HTMLElement | null>,
) {
  const [browser] = useState(() => new WorkspaceBrowser({ botId, threadId }));

  useEffect(() => {
    const openPendingFile = () => {
      const path = takePendingWorkspaceFile();
      if (path) void browser.openFile(path);
    };
    if (!browser.state.get().loadingFolder) browser.refresh();
    openPendingFile();
    window.addEventListener(OPEN_WORKSPACE_FILE_EVENT, openPendingFile);
    return () => window.removeEventListener(OPEN_WORKSPACE_FILE_EVENT, openPendingFile);
  }, [browser]);

  useEffect(
    () =>
      onComputerAction((result) => {
        if (result.action === "stop" && result.threadId === threadId) browser.markStopped();
      }),
    [browser, threadId],
  );

  const wasBusy = useRef(busy);
  useEffect(() => {
    const poll = () => {
      if (view.current?.checkVisibility({ visibilityProperty: true })) void browser.poll();
    };
    const hasFinished = wasBusy.current && !busy;
    wasBusy.current = busy;
    return pollWhileVisible(poll, busy ? BUSY_POLL_MS : IDLE_POLL_MS, { immediately: hasFinished });
  }, [browser, busy, view]);

  return { browser, state: useObservable(browser.state) };
}
