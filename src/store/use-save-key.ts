import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Configuration } from "@/lib/records/config";
import { useDispatch } from "./hooks";
import { useSaveConfig } from "./use-save-config";

/** A provider's API key, with the places that can store it. */
export interface ProviderKey {
  /**
   * The key's name in the desktop shell's credential store. Omit it for a key that only the configuration can store.
   */
  readonly credentialName?: string | undefined;
  /** The change that stores the key in the configuration. */
  readonly changes: object;
}

/**
 * Returns a function that stores a provider's API key, in the desktop shell if possible and otherwise in the
 * configuration. An empty key removes the stored one. It updates the store's configuration and resolves to it.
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
