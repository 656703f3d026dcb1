import { Sidebar } from "@/sidebar";

/** Runs on the default routes alone: bots can be selected, renamed, pinned and archived. */
export function Screen() {
  return <Sidebar />;
}
