import { type ReactNode, useEffect, useState } from "react";
import { createAppStore } from "./app-store";
import { AppStoreContext } from "./hooks";

/** Provides the store to its children and keeps it in sync with the backend while mounted. */
export function AppStoreProvider({ children }: { readonly children: ReactNode }) {
  const [store] = useState(createAppStore);
  useEffect(() => store.start(), [store]);
  return <AppStoreContext value={store}>{children}</AppStoreContext>;
}
