import { reasonOf } from "@shared/errors/reason";
import { useEffect, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { pollInTurn } from "@/lib/polling/poll-in-turn";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { EMPTY_TEAM_MAP, type TeamMapData } from "./model/bot-edges";

const POLL_INTERVAL_MS = 3000;
const REQUEST_TIMEOUT_MS = 30_000;

/** Which bots work together, polled while the page is visible. If a request fails, the last data stays. */
export function useTeamMapData() {
  const [data, setData] = useState(EMPTY_TEAM_MAP);
  const [error, setError] = useState("");
  useEffect(
    () =>
      pollInTurn(async (signal) => {
        try {
          const loaded = await fetchLocalApi<TeamMapData>("/api/team-map", { signal, timeoutMs: REQUEST_TIMEOUT_MS });
          if (signal.aborted) return 0;
          setData((known) => reuseUnchanged(known, loaded));
          setError("");
        } catch (failure) {
          if (!signal.aborted) setError(reasonOf(failure));
        }
        return POLL_INTERVAL_MS;
      }),
    [],
  );
  return { data, error, clearError: () => setError("") };
}
