import { reasonOf } from "@shared/problems/reason";
import type { SearchHit } from "@/lib/records/search-hit";
import { useStore } from "@/store";
import { openThreadAtMessage } from "../open-thread-at-message";

/** Opens the thread of what was found, at the message, and answers whether it was there. If not, a notice says so. */
export function useOpenHit(): (hit: SearchHit) => Promise<boolean> {
  const store = useStore();
  return async (hit) => {
    try {
      await openThreadAtMessage(store, hit);
      return true;
    } catch (problem) {
      store.dispatch({ type: "error", message: reasonOf(problem) });
      return false;
    }
  };
}
