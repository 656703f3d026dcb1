import { createStoredSwitch, useStoredSwitch } from "@/lib/storage/stored-switch";

/** Whether the sidebar shows each bot's threads and the actions to create and organise them. */
const threadsShown = createStoredSwitch("vym-show-threads", true);

export const setShowThreads = threadsShown.set;

export function useShowThreads(): boolean {
  return useStoredSwitch(threadsShown);
}
