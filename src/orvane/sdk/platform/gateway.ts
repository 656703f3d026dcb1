import { type RestOptions, sdkRest } from "../rest/rest";

const FAILURE = { failure: "Gateway request failed" } as const;
const POLICY_FAILURE = { failure: "Gateway routing policy request failed" } as const;

export interface GatewayLogFilter {
  readonly limit?: number;
  readonly offset?: number;
  readonly ok?: boolean;
}

/** The settings for routing, limiting and logging a project's model requests. */
export function projectGateway(project: string) {
  const path = `/projects/${project}/gateway`;
  const get = (what: string, query?: RestOptions["query"]) =>
    sdkRest.get(`${path}/${what}`, { ...FAILURE, ...(query && { query }) });
  const statistics = (what: string) => (days?: number) => get(what, { days: days || undefined });
  return {
    routing: {
      get: () => sdkRest.get(`${path}/routing-policy`, POLICY_FAILURE),
      set: (policy: object) => sdkRest.put(`${path}/routing-policy`, policy, POLICY_FAILURE),
      reset: () => sdkRest.delete(`${path}/routing-policy`, POLICY_FAILURE),
      preview: (request: object) =>
        sdkRest.post(`${path}/routing-policy/preview`, request, { failure: "Gateway route preview failed" }),
    },
    logs: ({ limit, offset, ok }: GatewayLogFilter = {}) =>
      get("logs", { limit: limit || undefined, offset: offset || undefined, ok }),
    log: (log: string) => get(`logs/${log}`),
    overview: statistics("overview"),
    series: statistics("series"),
    breakdown: statistics("breakdown"),
    sessions: statistics("sessions"),
    errors: statistics("errors"),
    budgets: () => get("budgets"),
    setBudget: (budget: object) => sdkRest.put(`${path}/budgets`, budget, FAILURE),
    deleteBudget: (budget: string) => sdkRest.delete(`${path}/budgets/${budget}`, FAILURE),
    keys: () => get("keys"),
    createKey: (name: string) => sdkRest.post(`${path}/keys`, { name }, FAILURE),
    revokeKey: (key: string) => sdkRest.delete(`${path}/keys/${key}`, FAILURE),
    playground: (prompt: string, models: readonly string[], system?: string) =>
      sdkRest.post(`${path}/playground`, { prompt, models, ...(system && { system }) }, FAILURE),
  };
}
