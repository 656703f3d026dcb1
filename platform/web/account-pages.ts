import { escapeHtml } from "@shared/values/escape-html";
import { type Context, Hono } from "hono";
import type { Deletions } from "../accounts/deletions";
import type { Invitations } from "../accounts/invitations";
import type { User } from "../accounts/users";
import { webPage } from "./page";

export const PROFILE_PATH = "/settings/profile";

const DEAD_LINK = webPage(
  "Invitation",
  "<h1>This invitation no longer works</h1><p>It was used, cancelled or replaced, it has expired, or its sender no longer manages the team. Ask for a new one.</p>",
);

/**
 * The page that an invitation links to. The user joins by pressing a button, because mail programs may open links
 * automatically.
 */
export function invitationPages(invitations: Invitations, pageAddress: string): Hono {
  const pages = new Hono();
  pages.get("/invite/:secret", (context) => {
    const invitation = invitations.byLink(context.req.param("secret"));
    if (!invitation) return context.html(DEAD_LINK, 410);
    const { accountName, email, role } = invitation;
    const body = `<h1>Join ${escapeHtml(accountName)}</h1>
      <p>${escapeHtml(email)} is invited as ${role === "admin" ? "an admin" : "a member"}.</p>
      <form method="post"><button>Join</button></form>
      <p class="quiet">While you belong to this account, the app shows its bots in place of any of your own. Everyone in
      it shares those bots, including what you have them remember and the apps that you connect to them.</p>`;
    return context.html(webPage("Invitation", body));
  });
  pages.post("/invite/:secret", async (context) => {
    const invitation = invitations.byLink(context.req.param("secret"));
    if (!invitation) return context.html(DEAD_LINK, 410);
    const { email } = await invitations.accept(invitation);
    const body = `<h1>You joined ${escapeHtml(invitation.accountName)}</h1><p>Sign in as ${escapeHtml(email)}.</p>
      <p><a href="${escapeHtml(pageAddress)}/">Open the app</a></p>`;
    return context.html(webPage("Welcome", body));
  });
  return pages;
}

/** The page on which a user requests or withdraws the deletion of their account. */
export function profilePages(
  deletions: Deletions,
  userOf: (context: Context) => Promise<User | undefined>,
  askToSignIn: (context: Context) => Response,
): Hono {
  const pages = new Hono();
  pages.get(PROFILE_PATH, async (context) => {
    const user = await userOf(context);
    return user ? context.html(profilePage(user, deletions.scheduledFor(user.userId))) : askToSignIn(context);
  });
  for (const action of ["request", "cancel"] as const) {
    pages.post(`${PROFILE_PATH}/${action}-deletion`, async (context) => {
      const user = await userOf(context);
      if (!user) return askToSignIn(context);
      deletions[action](user.userId);
      return context.redirect(PROFILE_PATH);
    });
  }
  return pages;
}

function profilePage({ email }: User, scheduledFor: string | undefined): string {
  const date = scheduledFor && new Date(scheduledFor).toLocaleDateString("en", { dateStyle: "long" });
  const deletion = date
    ? `<p class="error" role="status">Your account is scheduled for deletion on ${date}.</p>
      <form method="post" action="${PROFILE_PATH}/cancel-deletion"><button>Keep my account</button></form>`
    : `<p>Deleting your account removes its bots, threads, files and tokens after 14 days. Until then you can keep it.</p>
      <form method="post" action="${PROFILE_PATH}/request-deletion"><button>Delete account</button></form>`;
  return webPage("Profile", `<h1>Profile</h1><p class="quiet">Signed in as ${escapeHtml(email)}</p>${deletion}`);
}
