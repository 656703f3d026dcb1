import { QUIET, sdkRest } from "../rest/rest";

export interface AuditFilter {
  readonly action?: string;
  readonly actor?: string;
  readonly actorType?: string;
  readonly projectId?: string;
  readonly sessionId?: string;
  readonly source?: string;
  readonly phase?: string;
  readonly outcome?: string;
  readonly resourceType?: string;
  readonly requestId?: string;
  readonly correlationId?: string;
  readonly since?: string;
  readonly until?: string;
  readonly q?: string;
  readonly cursor?: string;
  readonly limit?: number;
}

export interface NewAccessToken {
  readonly name: string;
  readonly accountId?: string;
  readonly expiresAt?: string;
  readonly projectId?: string;
  /** Whether the token starts with the product's short prefix, "orv_pat". */
  readonly orvanePrefix?: boolean;
}

/** The user's accounts, with their members, access tokens and audit log. */
export const accounts = {
  list: () => sdkRest.get("/accounts"),
  get: (account: string) => sdkRest.get(`/accounts/${account}`),
  create: (account: object) => sdkRest.post("/accounts", account),
  updateName: (account: string, name: string) => sdkRest.patch(`/accounts/${account}`, { name }),
  leave: (account: string) => sdkRest.post(`/accounts/${account}/leave`, {}),
  members: (account: string) => sdkRest.get(`/accounts/${account}/members`),
  invite: (account: string, invitation: object) => sdkRest.post(`/accounts/${account}/members`, invitation, QUIET),
  removeMember: (account: string, member: string) => sdkRest.delete(`/accounts/${account}/members/${member}`),
  updateMemberRole: (account: string, member: string, role: string) =>
    sdkRest.patch(`/accounts/${account}/members/${member}`, { role }),
  invites: (account: string) => sdkRest.get(`/accounts/${account}/invites`),
  cancelInvite: (account: string, invite: string) => sdkRest.delete(`/accounts/${account}/invites/${invite}`),
  resendInvite: (account: string, invite: string) => sdkRest.post(`/accounts/${account}/invites/${invite}/resend`, {}),
  tokens: {
    list: (account?: string) => sdkRest.get("/accounts/tokens", { query: { account_id: account } }),
    create: ({ name, accountId, expiresAt, projectId, orvanePrefix }: NewAccessToken) =>
      sdkRest.post("/accounts/tokens", {
        name,
        account_id: accountId || undefined,
        expires_at: expiresAt || undefined,
        project_id: projectId || undefined,
        key_prefix: orvanePrefix ? "orv_pat" : undefined,
      }),
    revoke: (token: string, account?: string) =>
      sdkRest.delete(`/accounts/tokens/${token}`, { query: { account_id: account } }),
  },
  audit: {
    log: (account: string, filter?: AuditFilter) =>
      sdkRest.get(`/accounts/${account}/audit`, { query: auditQuery(filter) }),
    export: (account: string, filter?: AuditFilter & { readonly format?: string }) =>
      sdkRest.get(`/accounts/${account}/audit/export`, { query: { format: filter?.format, ...auditQuery(filter) } }),
    webhooks: {
      list: (account: string) => sdkRest.get(`/accounts/${account}/audit/webhooks`),
      create: (account: string, webhook: object) => sdkRest.post(`/accounts/${account}/audit/webhooks`, webhook),
      update: (account: string, id: string, changes: object) =>
        sdkRest.patch(`/accounts/${account}/audit/webhooks/${id}`, changes),
      remove: (account: string, id: string) => sdkRest.delete(`/accounts/${account}/audit/webhooks/${id}`),
    },
  },
};

/** Invitations that the user has received to other accounts. */
export const accountInvites = {
  describe: (invite: string) => sdkRest.get(`/account-invites/${invite}`, QUIET),
  accept: (invite: string) => sdkRest.post(`/account-invites/${invite}/accept`, {}),
  decline: (invite: string) => sdkRest.post(`/account-invites/${invite}/decline`, {}),
};

export type TokenCheck =
  { readonly valid: true; readonly identity: unknown } | { readonly valid: false; readonly error: unknown };

/** Checks the current token and returns the identity behind it. Never rejects. */
export async function validateToken(): Promise<TokenCheck> {
  try {
    return { valid: true, identity: await sdkRest.get("/accounts/me", QUIET) };
  } catch (error) {
    return { valid: false, error };
  }
}

export function auditQuery(filter: AuditFilter = {}): Record<string, string | number | undefined> {
  return {
    action: filter.action,
    actor: filter.actor,
    actor_type: filter.actorType,
    project_id: filter.projectId,
    session_id: filter.sessionId,
    source: filter.source,
    phase: filter.phase,
    outcome: filter.outcome,
    resource_type: filter.resourceType,
    request_id: filter.requestId,
    correlation_id: filter.correlationId,
    since: filter.since,
    until: filter.until,
    q: filter.q,
    cursor: filter.cursor,
    limit: filter.limit,
  };
}
