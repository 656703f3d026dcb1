import { useEffect, useReducer } from "react";
import { useObservable } from "@/lib/observable/observable";
import type { ComputerInventory, InventoryState } from "./computer-inventory";

/** Loads the inventory on mount, on `refresh` and for each new `reloadKey`. */
export function useInventory<Computer>(
  inventory: ComputerInventory<Computer>,
  reloadKey?: unknown,
): { readonly state: InventoryState<Computer>; readonly refresh: () => void } {
  const [refreshCount, refresh] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `refreshCount` and `reloadKey` only trigger a load
  useEffect(() => inventory.load(), [inventory, refreshCount, reloadKey]);
  return { state: useObservable(inventory.state), refresh };
}
