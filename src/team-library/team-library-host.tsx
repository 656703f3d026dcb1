import { Suspense, useDeferredValue, useEffect, useEffectEvent } from "react";
import { setAppMode } from "@/lib/app-mode/app-mode";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { showNotice } from "@/lib/notices/notices";
import { useAppStore } from "@/store";
import { closeTeamLibrary, openTeamLibrary, useLibraryRequest } from "./team-library";
import type { ImportedTeam } from "./use-import-team";

const TeamLibraryDialog = lazy(async () => ({ default: (await import("./team-library-dialog")).TeamLibraryDialog }));

const NOTICE_MS = 5000;

/** Shows the team library while it is open, and opens it for install links. `onImported` runs once a team was added. */
export function TeamLibraryHost({ onImported }: { readonly onImported: () => void }) {
  const request = useLibraryRequest();
  // A deferred render waits for the dialog's code. An urgent one would show the fallback for at least 300 ms.
  const shown = useDeferredValue(request);
  useInstallLinks();

  return (
    <Suspense>
      {request && shown && (
        <TeamLibraryDialog
          request={shown}
          onClose={closeTeamLibrary}
          onImported={(team) => {
            closeTeamLibrary();
            showNotice({ text: importedTeamNotice(team), shownMs: NOTICE_MS });
            onImported();
          }}
        />
      )}
    </Suspense>
  );
}

function importedTeamNotice({ members, skippedRooms }: ImportedTeam): string {
  const added =
    members === 1 ? translate("sidebar.teamImportedOne") : translate("sidebar.teamImportedMany", { count: members });
  return skippedRooms > 0 ? `${added} ${translate("rooms.recipeSkipped")}` : added;
}

/**
 * Opens the team library for install links from the shell. The shell holds a link until this hook subscribes, so it is
 * safe to wait for the bots to load.
 */
function useInstallLinks(): void {
  const isLoaded = useAppStore(({ hydrated }) => hydrated);
  const openInstallLink = useEffectEvent((link: string) => {
    setAppMode("orvane");
    openTeamLibrary({ initialUrl: link });
  });
  useEffect(() => {
    if (!isLoaded || isRemoteClient()) return undefined;
    return desktopBridge()?.onPackageInstall?.((link) => openInstallLink(link));
  }, [isLoaded]);
}
