import type { DesignBridge } from "@shared/bridge/design";
import { useEffect, useState } from "react";
import { createDesignSession, type DesignSession } from "../model/session";

/** Closed sessions whose last edits are not on disk yet, by folder. Opening that folder again resumes them. */
const unsavedSessions = new Map<string, DesignSession>();

/** The session of a folder, open while the component is mounted. Give that component the folder as its key. */
export function useOpenSession(bridge: DesignBridge, folder: string): DesignSession {
  const [session] = useState(() => unsavedSessions.get(folder) ?? createDesignSession(bridge, folder));
  useEffect(() => {
    const { document, editor, folder } = session;
    const close = document.open();
    unsavedSessions.delete(folder);
    window.addEventListener("beforeunload", document.sendUnsaved);
    return () => {
      close();
      editor.set({
        ...{ contextMenu: null, notice: null, historyOpen: false },
        ...{ inspirationOpen: false, importOpen: false, imageTarget: null },
      });
      unsavedSessions.set(folder, session);
      void document.flush().then(() => {
        // A session that is no longer listed has been resumed.
        if (document.get().saveError || !unsavedSessions.delete(folder)) return;
        window.removeEventListener("beforeunload", document.sendUnsaved);
      });
    };
  }, [session]);
  return session;
}
