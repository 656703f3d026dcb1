import { useEffect } from "react";
import { useStore } from "@/store";

/** Loads the routines again when a page opens. The page shows a failed load, and the store retries it. */
export function useRefreshedRoutines(): void {
  const { refreshRoutines } = useStore();
  useEffect(refreshRoutines, [refreshRoutines]);
}
