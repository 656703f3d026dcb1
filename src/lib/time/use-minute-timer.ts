import { useEffect, useReducer } from "react";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";

const MINUTE_MS = 60_000;

/**
 * Renders the component again each minute while the page is visible. For components that depend on the current time.
 */
export function useMinuteTimer(): void {
  const [, render] = useReducer((renders: number) => renders + 1, 0);
  useEffect(() => pollWhileVisible(render, MINUTE_MS), []);
}
