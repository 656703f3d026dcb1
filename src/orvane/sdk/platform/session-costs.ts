import { sdkRest } from "../rest/rest";

export interface SessionCostFilter {
  readonly accountId?: string;
  readonly projectId?: string;
  readonly ownerId?: string;
  readonly from?: string;
  readonly to?: string;
  readonly sort?: string;
  readonly limit?: number;
  readonly offset?: number;
}

/** What the sessions of an account have cost. */
export const sessionCosts = {
  list: ({ accountId, projectId, ownerId, ...filter }: SessionCostFilter = {}) =>
    sdkRest.get("/usage/session-costs", {
      query: {
        account_id: accountId,
        project_id: projectId,
        owner_id: ownerId,
        from: filter.from,
        to: filter.to,
        sort: filter.sort,
        limit: filter.limit,
        offset: filter.offset,
      },
    }),
  get: (session: string, { accountId, projectId }: { accountId?: string; projectId?: string } = {}) =>
    sdkRest.get(`/usage/session-costs/${encodeURIComponent(session)}`, {
      query: { account_id: accountId, project_id: projectId },
    }),
};
