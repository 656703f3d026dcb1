import { useEffect } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";

/** Makes the backend list the routines again when a page opens. What has changed arrives over the event stream. */
export function useRefreshedRoutines(): void {
  useEffect(() => {
    fetchLocalApi("/api/routines").catch(() => {}); // the store retries its own load, and shows its error
  }, []);
}
