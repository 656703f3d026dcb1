import { type ReactNode, useEffect, useState } from "react";
import { createAppStore } from "./app-store";
import { AppStoreContext } from "./hooks";

/** Gives everything inside the store, which lives and stays current as long as this is mounted. */
export function AppStoreProvider({ children }: { readonly children: ReactNode }) {
  const [store] = useState(createAppStore);
  useEffect(() => store.start(), [store]);
  return <AppStoreContext value={store}>{children}</AppStoreContext>;
}
