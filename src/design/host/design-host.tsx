import type { DesignBridge } from "@shared/bridge/design";
import { useEffect, useLayoutEffect, useState } from "react";
import { markAppMode } from "@/lib/app-mode/mode-marker";
import { desktopBridge } from "@/lib/bridge/bridge";
import { readStoredText, removeStored, writeStoredText } from "@/lib/storage/stored";
import { DesignLayout, TitledMessage } from "../chrome/design-layout";
import { DesignEditor } from "../editor/design-editor";
import { Landing } from "./landing";

const LAST_FOLDER_KEY = "orvane.design.last-folder.v1";

/** Design mode: the landing, or the editor of the folder that is open. */
export function DesignHost() {
  const bridge = desktopBridge()?.design;
  useLayoutEffect(() => markAppMode("design"), []);
  if (bridge) return <FolderSwitch bridge={bridge} />;
  return (
    <DesignLayout>
      <TitledMessage title="Design isn't available here" detail="Design mode needs the Orvane desktop app." />
    </DesignLayout>
  );
}

function FolderSwitch({ bridge }: { readonly bridge: DesignBridge }) {
  const [folder, setFolder] = useState<string | null>(null);
  /** Undefined while loading. */
  const [recent, setRecent] = useState<readonly string[]>();

  useEffect(() => {
    let isMounted = true;
    void loadLastFolder(bridge).then((loaded) => {
      if (!isMounted) return;
      setRecent(loaded.recent);
      setFolder(loaded.folder);
    });
    return () => {
      isMounted = false;
    };
  }, [bridge]);

  function open(opened: string) {
    rememberLastFolder(opened);
    setFolder(opened);
  }

  function close() {
    rememberLastFolder(null);
    setFolder(null);
    bridge.recent().then(setRecent, () => {}); // the earlier list stays
  }

  if (folder) return <DesignEditor key={folder} bridge={bridge} folder={folder} onClose={close} />;
  return <DesignLayout>{recent && <Landing bridge={bridge} recent={recent} onOpen={open} />}</DesignLayout>;
}

/** Failures are not shown: the user did not ask for this folder, and the landing offers the way on. */
async function loadLastFolder(bridge: DesignBridge): Promise<{ recent: readonly string[]; folder: string | null }> {
  const recent = await bridge.recent().catch((): string[] => []);
  const last = readStoredText(LAST_FOLDER_KEY);
  const folder = last && recent.includes(last) ? await bridge.reopen(last).catch(() => null) : null;
  return { recent, folder };
}

function rememberLastFolder(folder: string | null): void {
  if (folder) writeStoredText(LAST_FOLDER_KEY, folder);
  else removeStored(LAST_FOLDER_KEY);
}
