import { Sidebar } from "@/sidebar";

/** The sidebar. The default routes suffice for selecting, renaming, pinning and archiving bots. */
export function Screen() {
  return <Sidebar />;
}
