import { z } from "zod";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";

const teamSchema = z.object({
  account: z.object({ name: z.string(), role: z.string(), canManage: z.boolean() }),
  members: z.array(
    z.object({ user_id: z.string(), email: z.string().nullish(), joined_at: z.string(), account_role: z.string() }),
  ),
  invites: z.array(
    z.object({ invite_id: z.string(), email: z.string(), initial_role: z.string(), expires_at: z.string() }),
  ),
});

export type Team = z.infer<typeof teamSchema>;
export type Member = Team["members"][number];
export type Invite = Team["invites"][number];

/** The roles that a manager can give. The owner's role never changes. */
export const ASSIGNABLE_ROLES = ["member", "admin"] as const;

export function teamRoleLabel(role: string | undefined): string {
  return translate(`teamMembers.role.${role === "owner" || role === "admin" ? role : "member"}`);
}

export async function fetchTeam(): Promise<Team> {
  const team = teamSchema.safeParse(await fetchLocalApi("/api/account/members"));
  if (!team.success) throw new Error("Orvane sent a list of people that this app cannot read.");
  return team.data;
}

export function invitePerson(email: string, role: string, attemptId: string) {
  return fetchLocalApi("/api/account/invites", { method: "POST", json: { email, role }, attemptId });
}

export function resendInvite({ invite_id: id }: Invite) {
  return fetchLocalApi(`/api/account/invites/${encodeURIComponent(id)}/resend`, { method: "POST" });
}

export function cancelInvite({ invite_id: id }: Invite) {
  return fetchLocalApi(`/api/account/invites/${encodeURIComponent(id)}`, { method: "DELETE" });
}

export function changeRole({ user_id: id }: Member, role: string) {
  return fetchLocalApi(`/api/account/members/${encodeURIComponent(id)}`, { method: "PATCH", json: { role } });
}

/**
 * Removes a member. `webhooks` in the response is the number of active webhooks whose addresses this person may know.
 */
export function removeMember({ user_id: id }: Member) {
  return fetchLocalApi<{ readonly webhooks?: number }>(`/api/account/members/${encodeURIComponent(id)}`, {
    method: "DELETE",
  });
}

/** Gives all webhooks of the team new addresses. */
export function renewWebhooks() {
  return fetchLocalApi("/api/account/webhooks/renew", { method: "POST" });
}
