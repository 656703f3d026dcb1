import { ignored } from "@shared/errors/ignored";
import { useStore } from "@/store";

/** Reloads the engine list, then makes the engine reload its models. Never rejects. */
export function useRefreshEngine(instanceId: string): () => Promise<void> {
  const { refreshInstances, refreshModels } = useStore();
  return async () => {
    await refreshInstances();
    await refreshModels(instanceId).catch(ignored("the next refresh catches up"));
  };
}
