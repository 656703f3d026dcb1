import { reasonOf } from "@shared/errors/reason";
import { useCallback, useEffect, useState } from "react";
import { createResponseOrder } from "@/lib/loading/response-order";
import type { FleetStatus } from "./fleet";

export interface Fleet {
  /** The last response; undefined until the first. */
  readonly fleet: FleetStatus | undefined;
  readonly isLoading: boolean;
  /** The failure of the newest load. */
  readonly error: string;
  /** Never rejects. */
  reload(): Promise<void>;
}

/** `loadFleet` must be stable. */
export function useFleet(loadFleet: () => Promise<FleetStatus>): Fleet {
  const [fleet, setFleet] = useState<FleetStatus>();
  const [isLoading, setLoading] = useState(true);
  const [error, setError] = useState("");
  const [order] = useState(createResponseOrder);

  const reload = useCallback(async () => {
    const isCurrent = order.begin();
    setLoading(true);
    setError("");
    try {
      const response = await loadFleet();
      if (isCurrent()) setFleet(response);
    } catch (failure) {
      if (isCurrent()) setError(reasonOf(failure));
    }
    if (isCurrent()) setLoading(false);
  }, [order, loadFleet]);

  useEffect(() => {
    void reload();
    return () => order.supersede();
  }, [order, reload]);

  return { fleet, isLoading, error, reload };
}
