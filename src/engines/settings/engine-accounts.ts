import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { useAppStore, useDispatch } from "@/store";
import { instancePath } from "../instance-path";

/** The number of bots that run on the engine by default. */
export function useAssignedBots(instanceId: string): number {
  return useAppStore(
    ({ bots }) => bots.filter(({ modelSelection }) => modelSelection.instanceId === instanceId).length,
  );
}

/** Signs the engine out on the server. The caller confirms it first and handles a rejection. */
export function useSignOut(instanceId: string): () => Promise<void> {
  const dispatch = useDispatch();
  return async () => {
    const path = instancePath(instanceId, "auth/sign-out");
    const { instances } = await fetchLocalApi<{ instances: readonly EngineInstance[] }>(path, { method: "POST" });
    dispatch({ type: "instances", instances });
  };
}
