import type { DesignBridge } from "@shared/bridge/design";
import { useEffect, useState } from "react";
import { baseName } from "@/lib/attachments/attachment-tags";
import { showError } from "@/lib/notices/notices";
import { restoreTypedText } from "../actions/typed-text";
import { createDesignSession, type DesignSession } from "../model/session";
import { followReplacedAssets } from "../use-design-asset-src";

/**
 * The sessions by folder, kept until the page closes. Operations, the agent and "Try again" in a notice may still use
 * the session of a closed design; a second session for the same folder would overwrite its changes.
 */
const sessions = new Map<string, DesignSession>();
let activeSession: DesignSession | undefined;

/**
 * Returns the session of a folder, which is open while the component is mounted. Use the folder as the component's key.
 */
export function useOpenSession(bridge: DesignBridge, folder: string): DesignSession {
  const [session] = useState(() => getOrCreateSession(bridge, folder));
  useEffect(() => {
    const { document, editor } = session;
    const close = document.open();
    const stopFollowingAssets = followReplacedAssets(session);
    activeSession = session;
    return () => {
      close();
      stopFollowingAssets();
      activeSession = undefined;
      editor.set({
        ...{ contextMenu: null, hint: null, historyOpen: false },
        ...{ inspirationOpen: false, importOpen: false, imageTarget: null },
      });
      void saveRemainingChanges(session);
    };
  }, [session]);
  return session;
}

function getOrCreateSession(bridge: DesignBridge, folder: string): DesignSession {
  const known = sessions.get(folder);
  if (known) return known;
  const session = createDesignSession(bridge, folder);
  window.addEventListener("beforeunload", (event) => {
    session.document.sendUnsaved();
    // After a failed save this attempt may fail too, so let the browser ask before it discards the edits.
    if (session.document.get().saveError) event.preventDefault();
  });
  const stopWaiting = session.document.subscribe(() => {
    if (!session.document.get().snapshot) return;
    stopWaiting();
    queueMicrotask(() => restoreTypedText(session));
  });
  sessions.set(folder, session);
  return session;
}

/** Writes unsaved changes. If this fails while the design is closed, a notice tells the user. */
async function saveRemainingChanges(session: DesignSession): Promise<void> {
  const { document, folder } = session;
  await document.flush();
  const { saveError } = document.get();
  if (!saveError || activeSession === session) return;
  const action = { label: "Try again", run: () => void saveRemainingChanges(session) };
  const title = `Your last changes to ${baseName(folder)} aren't saved`;
  showError(saveError, { title, action, shownMs: Number.POSITIVE_INFINITY });
}
