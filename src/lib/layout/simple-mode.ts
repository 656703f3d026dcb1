import { createStoredSwitch, useStoredSwitch } from "@/lib/storage/stored-switch";

/** Simple mode shows only chats and bots: no tool steps, model picker or developer pages. */
const simpleMode = createStoredSwitch("orvanebot.simple-mode.v1", false);

export const setSimpleMode = simpleMode.set;

export function useSimpleMode(): boolean {
  return useStoredSwitch(simpleMode);
}
