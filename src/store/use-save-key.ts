import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Configuration } from "@/lib/records/config";
import { useDispatch } from "./hooks";
import { useSaveConfig } from "./use-save-config";

/** A provider's key in the two places that can store it. */
export interface ProviderKey {
  /** Its name in the desktop shell; missing for a key that only the configuration takes. */
  readonly credentialName?: string | undefined;
  /** The change of the configuration that stores it. */
  readonly changes: object;
}

/**
 * Returns a function that stores a provider's key, in the desktop shell if that takes it. An empty key removes the
 * stored one. Resolves to the new configuration, which the store then has too.
 */
export function useSaveKey(): (value: string, key: ProviderKey) => Promise<Configuration> {
  const dispatch = useDispatch();
  const saveConfig = useSaveConfig();
  return async (value, { credentialName, changes }) => {
    const bridge = desktopBridge();
    if (!bridge?.setCredential || !credentialName) return saveConfig(changes, { method: "PUT" });
    await bridge.setCredential(credentialName, value);
    const config = await fetchLocalApi<Configuration>("/api/config");
    dispatch({ type: "configStatus", config });
    return config;
  };
}
