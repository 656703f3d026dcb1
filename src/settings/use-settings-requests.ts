import { useEffect } from "react";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { useDispatch } from "@/store";

/** Opens the settings when the desktop shell asks for them, or when the page's URL does at start. */
export function useSettingsRequests(): void {
  const dispatch = useDispatch();
  useEffect(() => {
    const bridge = desktopBridge();
    if (!bridge) return undefined;
    const open = (section?: string) => dispatch({ type: "toggleAppSettings", open: true, ...(section && { section }) });
    const isOrganization = (requested: unknown) =>
      requested === "organization" && !!bridge.organization && !isRemoteClient();

    const requested = bridge.environments && new URLSearchParams(location.search).get("zoravar-settings");
    if (requested) replaceQueryParameter("zoravar-settings", undefined);
    if (requested === "workspaces") open("zoravarWorkspaces");
    if (isOrganization(requested)) open("organization");

    const unsubscribes = [
      bridge.onOpenAppSettings?.((section) => open(isOrganization(section) ? section : undefined)),
      bridge.environments?.onOpenSettings((computerId) => {
        if (computerId) replaceQueryParameter("share-computer", computerId);
        open("zoravarWorkspaces");
      }),
    ];
    return () => {
      for (const unsubscribe of unsubscribes) unsubscribe?.();
    };
  }, [dispatch]);
}

function replaceQueryParameter(name: string, value: string | undefined): void {
  const url = new URL(location.href);
  if (value === undefined) url.searchParams.delete(name);
  else url.searchParams.set(name, value);
  history.replaceState(history.state, "", url);
}
