import type { DesignBridge } from "@shared/bridge/design";
import { useEffect, useState } from "react";
import { baseName } from "@/lib/attachments/attachment-tags";
import { showError } from "@/lib/notices/notices";
import { createDesignSession, type DesignSession } from "../model/session";

/**
 * By folder, until the page ends: an operation, the agent or "Try again" in a notice may go on with a closed design. A
 * second session of the same folder would overwrite what the first one saves.
 */
const sessions = new Map<string, DesignSession>();
let openSession: DesignSession | undefined;

/** The session of a folder, open while the component is mounted. Give that component the folder as its key. */
export function useOpenSession(bridge: DesignBridge, folder: string): DesignSession {
  const [session] = useState(() => sessionOf(bridge, folder));
  useEffect(() => {
    const { document, editor } = session;
    const close = document.open();
    openSession = session;
    return () => {
      close();
      openSession = undefined;
      editor.set({
        ...{ contextMenu: null, hint: null, historyOpen: false },
        ...{ inspirationOpen: false, importOpen: false, imageTarget: null },
      });
      void saveRest(session);
    };
  }, [session]);
  return session;
}

function sessionOf(bridge: DesignBridge, folder: string): DesignSession {
  const known = sessions.get(folder);
  if (known) return known;
  const session = createDesignSession(bridge, folder);
  window.addEventListener("beforeunload", session.document.sendUnsaved);
  sessions.set(folder, session);
  return session;
}

/** Writes unsaved changes. If that fails while the design is closed, a notice says so. */
async function saveRest(session: DesignSession): Promise<void> {
  const { document, folder } = session;
  await document.flush();
  const { saveError } = document.get();
  if (!saveError || openSession === session) return;
  const action = { label: "Try again", run: () => void saveRest(session) };
  const title = `Your last changes to ${baseName(folder)} aren't saved`;
  showError(saveError, { title, action, shownMs: Number.POSITIVE_INFINITY });
}
