import { clamp } from "@shared/values/clamp";
import { useMemo } from "react";
import { useDesignDocument } from "../../session-context";
import { useAgentState } from "../chat/agent-chat";
import { type ReviewChange, reviewChanges } from "./review-changes";

const NO_CHANGES: readonly ReviewChange[] = [];

/** Returns the changes of the last reply that are still in the design, and the index of the selected one. */
export function useReview(): { readonly changes: readonly ReviewChange[]; readonly index: number } {
  const turn = useAgentState(({ reviewed }) => reviewed);
  const index = useAgentState(({ reviewIndex }) => reviewIndex);
  const snapshot = useDesignDocument((state) => (turn ? state.snapshot : null));
  const changes = useMemo(() => (turn && snapshot ? reviewChanges(turn, snapshot) : NO_CHANGES), [turn, snapshot]);
  return { changes, index: clamp(index, 0, Math.max(0, changes.length - 1)) };
}
