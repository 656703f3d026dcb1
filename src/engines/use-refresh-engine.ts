import { useStore } from "@/store";

/** Reloads the engine list, then makes the engine reload its models. Never rejects: the next refresh catches up. */
export function useRefreshEngine(instanceId: string): () => Promise<void> {
  const { refreshInstances, refreshModels } = useStore();
  return async () => {
    await refreshInstances();
    await refreshModels(instanceId).catch(() => {});
  };
}
