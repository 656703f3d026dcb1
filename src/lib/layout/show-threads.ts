import { createStoredSwitch, useStoredSwitch } from "@/lib/storage/stored-switch";

/** Whether bots show lists of their threads, and the ways to make and file them. */
const threadsShown = createStoredSwitch("vym-show-threads", true);

export const setShowThreads = threadsShown.set;

export function useShowThreads(): boolean {
  return useStoredSwitch(threadsShown);
}
