import type { DesignBridge } from "@shared/bridge/design";
import { useEffect, useState } from "react";
import { baseName } from "@/lib/attachments/attachment-tags";
import { showError } from "@/lib/notices/notices";
import { hasAgentWork } from "../agent/chat/use-open-chat";
import { createDesignSession, type DesignSession, hasRunningWork } from "../model/session";

/**
 * Closed sessions whose work goes on, by folder: their last edits are not on disk yet, an operation or the agent still
 * runs, or the agent's changes can still be undone. Opening that folder again resumes them.
 */
const keptSessions = new Map<string, DesignSession>();

/** The session of a folder, open while the component is mounted. Give that component the folder as its key. */
export function useOpenSession(bridge: DesignBridge, folder: string): DesignSession {
  const [session] = useState(() => keptSessions.get(folder) ?? createDesignSession(bridge, folder));
  useEffect(() => {
    const { document, editor, folder } = session;
    const close = document.open();
    keptSessions.delete(folder);
    window.addEventListener("beforeunload", document.sendUnsaved);
    return () => {
      close();
      editor.set({
        ...{ contextMenu: null, hint: null, historyOpen: false },
        ...{ inspirationOpen: false, importOpen: false, imageTarget: null },
      });
      keptSessions.set(folder, session);
      void saveRest(session);
    };
  }, [session]);
  return session;
}

/** Writes what is unsaved, and forgets the closed session unless its work goes on. */
async function saveRest(session: DesignSession): Promise<void> {
  const { document, folder } = session;
  await document.flush();
  if (keptSessions.get(folder) !== session) return; // it has been resumed
  const { saveError } = document.get();
  if (saveError) {
    const action = { label: "Try again", run: () => void saveRest(session) };
    const title = `Your last changes to ${baseName(folder)} aren't saved`;
    showError(saveError, { title, action, shownMs: Number.POSITIVE_INFINITY });
  } else if (!hasAgentWork(session) && !hasRunningWork(session)) {
    keptSessions.delete(folder);
    window.removeEventListener("beforeunload", document.sendUnsaved);
  }
}
