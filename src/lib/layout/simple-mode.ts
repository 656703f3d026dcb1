import { createStoredSwitch, useStoredSwitch } from "@/lib/storage/stored-switch";

/** Just the chats and the bots: no steps of tools, no choice of models, no pages for builders. */
const simpleMode = createStoredSwitch("orvanebot.simple-mode.v1", false);

export const setSimpleMode = simpleMode.set;

export function useSimpleMode(): boolean {
  return useStoredSwitch(simpleMode);
}
