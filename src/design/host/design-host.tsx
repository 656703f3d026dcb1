import type { DesignBridge } from "@shared/bridge/design";
import { ignored } from "@shared/errors/ignored";
import { useCallback, useLayoutEffect, useSyncExternalStore } from "react";
import { markAppMode } from "@/lib/app-mode/mode-marker";
import { baseName } from "@/lib/attachments/attachment-tags";
import { desktopBridge } from "@/lib/bridge/bridge";
import { useLoaded, useLoading } from "@/lib/loading/use-loading";
import { showNotice } from "@/lib/notices/notices";
import { DesignLayout, TitledMessage } from "../chrome/design-layout";
import { DesignEditorView } from "../editor/design-editor";
import { Landing } from "./landing";
import { hasCrashedRepeatedly, lastOpenFolder, openFolderStore, setOpenFolder, showFolder } from "./open-folder";

/** Design mode: the landing page, or the editor if a folder is open. */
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
  const folder = useSyncExternalStore(openFolderStore.subscribe, () => openFolderStore.get().folder);
  const reopened = useLoaded(useCallback(() => reopenLastFolder(bridge), [bridge]));
  const recent = useLoading(
    useCallback(() => bridge.recent(), [bridge]),
    { reloadKey: folder },
  );

  if (folder) {
    return <DesignEditorView key={folder} bridge={bridge} folder={folder} onClose={() => setOpenFolder(null)} />;
  }
  const isReady = reopened.status !== "loading" && recent.loaded.status !== "loading";
  return (
    <DesignLayout>
      {isReady && <Landing bridge={bridge} recent={recent.loaded.value ?? []} onOpen={setOpenFolder} />}
    </DesignLayout>
  );
}

/**
 * Reopens the last design, unless it seems to freeze the app. If this fails, the landing page is shown without an
 * error, because the user did not ask for this folder.
 */
async function reopenLastFolder(bridge: DesignBridge): Promise<void> {
  const last = lastOpenFolder();
  if (last && last === openFolderStore.get().folder) return; // The user has returned from another mode.
  if (last && hasCrashedRepeatedly()) {
    setOpenFolder(null);
    const text = "Orvane stopped responding with it twice. You can still open it from the recent designs.";
    showNotice({ title: `${baseName(last)} was not reopened`, text, shownMs: Number.POSITIVE_INFINITY });
    return;
  }
  const recent = last ? await bridge.recent().catch(ignored("the landing page is shown", [])) : [];
  const isRecent = last !== undefined && recent.includes(last);
  const folder = isRecent ? await bridge.reopen(last).catch(ignored("the landing page is shown", null)) : null;
  if (lastOpenFolder() === last) showFolder(folder);
}
