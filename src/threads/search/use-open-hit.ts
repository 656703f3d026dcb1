import { reasonOf } from "@shared/errors/reason";
import { matchedText, type SearchHit } from "@/lib/records/search-hit";
import { useStore } from "@/store";
import { openThreadAtMessage } from "../open-thread-at-message";

/** Returns a function that opens a search hit and resolves to whether that succeeded. On failure it shows the error. */
export function useOpenHit(): (hit: SearchHit) => Promise<boolean> {
  const store = useStore();
  return async (hit) => {
    try {
      await openThreadAtMessage(store, { ...hit, text: matchedText(hit) });
      return true;
    } catch (error) {
      store.dispatch({ type: "error", message: reasonOf(error) });
      return false;
    }
  };
}
