import { z } from "zod";

/**
 * OpenRouter, the service that routes requests to models. Fast mode uses it, with the user's own key, to decide the
 * agent's next steps. The local platform has a stand-in for it.
 */

/** The path of the stand-in, relative to the local platform's URL. */
export const ROUTER_STAND_IN_PATH = "/model-router";

export const FAST_KEY_PREFIX = "sk-or-";

const FAST_KEY_SHAPE = new RegExp(`^${FAST_KEY_PREFIX}[A-Za-z0-9_-]{16,200}$`);

/** The id of the model that decides the agent's next steps. */
export const DECISION_MODEL = "orvane/systemone";

export interface ModelRouter {
  readonly apiUrl: string;
  /** The web page on which users create API keys. */
  readonly keysPage: string;
  /** The web page on which users buy credits. */
  readonly creditsPage: string;
}

/** `standInUrl` is the URL of the local platform's stand-in; undefined on a hosted platform. */
export function modelRouter(standInUrl: string | undefined): ModelRouter {
  if (standInUrl) return { apiUrl: standInUrl, keysPage: `${standInUrl}/keys`, creditsPage: `${standInUrl}/credits` };
  const site = "https://openrouter.ai";
  return { apiUrl: `${site}/api`, keysPage: `${site}/settings/keys`, creditsPage: `${site}/settings/credits` };
}

export function isFastKey(text: string): boolean {
  return FAST_KEY_SHAPE.test(text);
}

/** A question whose answer is a number from 0 (no) to 1 (yes). */
const question = z.object({
  type: z.literal("noul"),
  instructions: z.string(),
  criteria: z.object({ true: z.string(), false: z.string() }),
});

export const decisionRequest = z.object({
  model: z.string(),
  state: z.looseObject({
    page: z.object({ title: z.string(), text: z.string() }),
    /** The task that the user has given. */
    goal: z.string().optional(),
    /** The steps that have been completed for the goal, in order. */
    steps: z.array(z.string()).optional(),
  }),
  questions: z.record(z.string(), question),
});

export type DecisionRequest = z.infer<typeof decisionRequest>;

export const decisionResponse = z.object({
  model: z.string().optional().catch(undefined),
  answers: z.record(z.string(), z.object({ noul: z.number() })),
  /** The usage of the request. `cost` is in US dollars. */
  usage: z
    .object({ cost: z.number().catch(0) })
    .optional()
    .catch(undefined),
});
