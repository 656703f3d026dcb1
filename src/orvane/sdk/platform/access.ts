import { sdkRest } from "../rest/rest";

export interface ResourceGrant {
  readonly resourceType: string;
  readonly resourceId: string;
  readonly principalType: string;
  readonly principalId: string;
  readonly expiresAt?: string | null;
}

/** The access control of a project. An expiry of null means never; if it is omitted, the platform's default applies. */
export function projectAccess(project: string) {
  const path = `/projects/${project}`;
  return {
    list: () => sdkRest.get(`${path}/access`),
    invite: (email: string, role: string, expires_at?: string | null) =>
      sdkRest.post(`${path}/access/invite`, { email, role, expires_at }),
    update: (user: string, role: string) => sdkRest.put(`${path}/access/${user}`, { role }),
    revoke: (user: string) => sdkRest.delete(`${path}/access/${user}`),
    pendingInvites: () => sdkRest.get(`${path}/access/pending-invites`),
    resendInvite: (invite: string) => sdkRest.post(`${path}/access/pending-invites/${invite}/resend`),
    revokeInvite: (invite: string) => sdkRest.delete(`${path}/access/pending-invites/${invite}`),

    requests: () => sdkRest.get(`${path}/access-requests`),
    approveRequest: (request: string, role = "member") =>
      sdkRest.post(`${path}/access-requests/${request}/approve`, { role }),
    rejectRequest: (request: string) => sdkRest.post(`${path}/access-requests/${request}/reject`, {}),

    groupGrants: () => sdkRest.get(`${path}/group-grants`),
    attachGroupGrant: (group_id: string, role: string, expires_at?: string | null) =>
      sdkRest.post(`${path}/group-grants`, { group_id, role, expires_at }),
    updateGroupGrant: (grant: string, role: string, expires_at?: string | null) =>
      sdkRest.patch(`${path}/group-grants/${grant}`, { role, expires_at }),
    detachGroupGrant: (grant: string) => sdkRest.delete(`${path}/group-grants/${grant}`),

    resourceGrants: {
      list: () => sdkRest.get(`${path}/resource-grants`),
      create: ({ resourceType, resourceId, principalType, principalId, expiresAt }: ResourceGrant) =>
        sdkRest.post(`${path}/resource-grants`, {
          resource_type: resourceType,
          resource_id: resourceId,
          principal_type: principalType,
          principal_id: principalId,
          expires_at: expiresAt,
        }),
      remove: (grant: string) => sdkRest.delete(`${path}/resource-grants/${grant}`),
    },
  };
}
