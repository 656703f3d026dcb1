import { ignored } from "@shared/errors/ignored";
import { useEffect, useState } from "react";
import { useStore } from "@/store";

export interface EngineRefresh {
  readonly isRefreshing: boolean;
  /** Reloads the engine list, then that engine's models. */
  refresh(instanceId: string): void;
}

/** Refreshes the engine list on mount and on request. A failure leaves the lists as they are. */
export function useEngineRefresh(): EngineRefresh {
  const { refreshInstances, refreshModels } = useStore();
  const [isRefreshing, setRefreshing] = useState(true);
  useEffect(() => void refreshInstances().then(() => setRefreshing(false)), [refreshInstances]);
  return {
    isRefreshing,
    async refresh(instanceId) {
      setRefreshing(true);
      await refreshInstances();
      await refreshModels(instanceId).catch(
        ignored("the platform's engine rejects it; the engine list has its models"),
      );
      setRefreshing(false);
    },
  };
}
