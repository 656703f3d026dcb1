import { type AppState, useAppStore, useDispatch } from "@/store";
import { currentNavHistory, type NavDirection, setNavHistory, stepNavHistory, useNavHistory } from "./nav-history";

export interface NavSteps {
  readonly canGoBack: boolean;
  readonly canGoForward: boolean;
  /** Opens the previous or next conversation, if there is one. */
  readonly step: (direction: NavDirection) => void;
}

/** Back and forward navigation between conversations, skipping archived and deleted ones. */
export function useNavSteps(): NavSteps {
  const history = useNavHistory();
  const dispatch = useDispatch();
  const openable = useAppStore(openableIds);
  const canOpen = (id: string) => openable.includes(id);
  return {
    canGoBack: stepNavHistory(history, -1, canOpen) !== null,
    canGoForward: stepNavHistory(history, 1, canOpen) !== null,
    step(direction) {
      const next = stepNavHistory(currentNavHistory(), direction, canOpen);
      if (!next) return;
      setNavHistory(next.history);
      dispatch({ type: "select", id: next.id });
    },
  };
}

function openableIds({ bots, groups }: AppState): readonly string[] {
  return [...bots.filter(({ hidden }) => !hidden), ...groups].map(({ id }) => id);
}
