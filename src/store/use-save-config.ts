import { fetchLocalApi, type LocalRequest } from "@/lib/local-api/local-api";
import type { Configuration } from "@/lib/records/config";
import { useDispatch } from "./hooks";

/** Returns a function that merges changes into the configuration, puts the result into the store and returns it. */
export function useSaveConfig(): (changes: object, request?: LocalRequest) => Promise<Configuration> {
  const dispatch = useDispatch();
  return async (changes, request) => {
    const config = await fetchLocalApi<Configuration>("/api/config", { method: "PATCH", json: changes, ...request });
    dispatch({ type: "configStatus", config });
    return config;
  };
}
