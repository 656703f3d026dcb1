import type { Bot } from "@/lib/records/bot";
import type { Configuration } from "@/lib/records/config";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import type { Webhook } from "@/lib/records/webhook";
import { currentConfig } from "@/orvane/backend/routes/config";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { SAMPLE_BOTS } from "../sample-bots";

/** The records that the store loads at start. Screens keep all other server state in their own modules. */
export interface ScriptedState {
  bots: readonly Bot[];
  instances: readonly EngineInstance[];
  config: Configuration;
  routines: readonly Routine[];
  routineRuns: readonly RoutineRun[];
  webhooks: readonly Webhook[];
}

export const SAMPLE_ENGINE: EngineInstance = {
  instanceId: "orvane",
  driverKind: "orvane",
  displayName: "Orvane",
  access: "subscription",
  snapshot: { state: "available", authenticated: true },
  models: { default: "m1", options: [{ id: "m1", label: "Sample model" }] },
  capabilities: {},
};

export function createScriptedState(): ScriptedState {
  const now = Date.now();
  return {
    bots: SAMPLE_BOTS.map((appearance) => {
      const id = appearance.name.toLowerCase();
      const thread = fakeTask(`${id}-thread`, { title: "First thread", createdAt: now, updatedAt: now });
      return fakeBot(id, { ...appearance, threadId: thread.threadId, tasks: [thread], createdAt: now });
    }),
    instances: [SAMPLE_ENGINE],
    config: { ...currentConfig(), profile: { name: "Mara", email: "mara@example.com" } },
    routines: [],
    routineRuns: [],
    webhooks: [],
  };
}
