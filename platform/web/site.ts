import { escapeHtml } from "@shared/values/escape-html";
import { type Context, Hono } from "hono";
import { csrf } from "hono/csrf";
import { HTTPException } from "hono/http-exception";
import { z } from "zod";
import type { AccessTokens } from "../accounts/access-tokens";
import type { Deletions } from "../accounts/deletions";
import type { Invitations } from "../accounts/invitations";
import { newEmail, type Users } from "../accounts/users";
import type { OneTimeCodes } from "../sign-in/codes";
import type { Credentials } from "../sign-in/credentials";
import { invitationPages, PROFILE_PATH, profilePages } from "./account-pages";
import { webPage } from "./page";
import { recipePages } from "./recipe-pages";
import { redirectToSignIn, takeReturnPath, type WebSessions } from "./web-session";

const PASSWORD_MIN = 8;

const addressForm = z.object({ email: newEmail });
const accountForm = addressForm.extend({ code: z.string(), password: z.string().min(PASSWORD_MIN) });
const signInForm = z.object({ email: z.string(), password: z.string().optional(), code: z.string().optional() });
const tokenForm = z.object({ name: z.string().trim().min(1).max(100) });

interface Site {
  readonly users: Users;
  readonly sessions: WebSessions;
  readonly codes: OneTimeCodes;
  readonly credentials: Credentials;
  readonly tokens: AccessTokens;
  readonly invitations: Invitations;
  readonly deletions: Deletions;
  readonly pageAddress: string;
}

/** The web site that the app links to: sign-up, invitations, the profile, access tokens, recipes and legal pages. */
export function webSite(options: Site): Hono {
  const { users, sessions, codes, credentials, tokens, invitations, deletions, pageAddress } = options;
  const site = new Hono();
  site.use(csrf());

  site.get("/", (context) => context.redirect("/settings/api-keys"));

  site.get("/auth", (context) => context.html(context.req.query("mode") === "signup" ? signUpPage() : signInPage()));

  site.post("/auth/sign-up", async (context) => {
    const form = await readForm(context);
    const email = addressForm.safeParse(form).data?.email;
    if (!email) return context.html(signUpPage("Give an email address."), 400);
    if (users.byEmail(email)) {
      return context.html(signUpPage("That address has an account already. Sign in with it in the app."), 409);
    }
    if (!("code" in form)) {
      codes.mailCode(email);
      return context.html(newAccountPage(email));
    }
    const account = accountForm.safeParse(form).data;
    if (!account) {
      const error = `Give the code and a password of ${PASSWORD_MIN} characters or more.`;
      return context.html(newAccountPage(email, error), 400);
    }
    const user = await credentials.userByCode(email, account.code.trim(), account.password);
    if (!user) return context.html(newAccountPage(email, WRONG_CODE), 401);
    return context.html(
      webPage(
        "Welcome",
        `${sessions.begin(context, user.userId)}<h1>Your account is ready</h1><p>Sign in as ${escapeHtml(user.email)} with your password.</p>
        <p><a href="${escapeHtml(pageAddress)}/">Open the app</a></p>`,
      ),
    );
  });

  site.post("/auth/sign-in", async (context) => {
    const { email = "", password, code } = signInForm.safeParse(await readForm(context)).data ?? {};
    if (!password && !code) {
      if (users.byEmail(email)) codes.mailCode(email);
      return context.html(codePage(email));
    }
    const user = code
      ? await credentials.userByCode(email, code.trim())
      : await credentials.userByPassword(email, password ?? "");
    if (!user) return context.html(signInPage("That did not match an account. Try again."), 401);
    const next = takeReturnPath(context) ?? "/settings/api-keys";
    return context.html(
      webPage(
        "Signed in",
        `${sessions.begin(context, user.userId)}<script>location.replace("${next}")</script>
        <p><a href="${next}">Continue</a></p>`,
      ),
    );
  });

  site.route("/", recipePages());
  site.route("/", invitationPages(invitations, pageAddress));
  site.route(
    "/",
    profilePages(
      deletions,
      async (context) => users.byId((await sessions.userIdOf(context)) ?? ""),
      (context) => redirectToSignIn(context, PROFILE_PATH),
    ),
  );

  site.get("/settings/api-keys", async (context) => {
    const userId = await sessions.userIdOf(context);
    return userId ? context.html(tokensPage(tokens, userId)) : context.redirect("/auth");
  });

  site.post("/settings/api-keys", async (context) => {
    const userId = await sessions.userIdOf(context);
    if (!userId) return context.redirect("/auth");
    const form = tokenForm.safeParse(await readForm(context));
    const made = form.success ? tokens.create(userId, { name: form.data.name }) : undefined;
    return context.html(tokensPage(tokens, userId, made?.token));
  });

  site.post("/settings/api-keys/:tokenId/revoke", async (context) => {
    const userId = await sessions.userIdOf(context);
    if (!userId) return context.redirect("/auth");
    tokens.revoke(userId, context.req.param("tokenId"));
    return context.redirect("/settings/api-keys");
  });

  site.get("/settings/billing", (context) =>
    context.html(webPage("Billing", "<h1>Billing</h1><p>This is a local platform. Nothing here costs anything.</p>")),
  );

  site.get("/legal", (context) => {
    const title = context.req.query("tab") === "privacy" ? "Privacy Policy" : "Terms of Service";
    const text = "This platform runs on your own computer, for you alone. What you enter stays in its data folder.";
    return context.html(webPage(title, `<h1>${title}</h1><p>${text}</p>`));
  });

  site.get("/download", (context) =>
    context.html(
      webPage("Releases", "<h1>Releases</h1><p>The app came with this platform. Both are renewed together.</p>"),
    ),
  );

  site.get("/phone-app", (context) =>
    context.html(
      webPage(
        "Phone app",
        "<h1>Phone app</h1><p>This local platform has no phone app. In a narrow browser window, the app itself shows its phone layout.</p>",
      ),
    ),
  );

  site.get("/docs", (context) => context.html(webPage("Documentation", DOCUMENTATION)));

  return site;
}

function readForm(context: Context): Promise<Record<string, unknown>> {
  return context.req.parseBody().catch(() => {
    throw new HTTPException(400, { message: "The form can't be read" });
  });
}

const WRONG_CODE = "That code is wrong, used or expired. Sign up again for a new one.";

const DOCUMENTATION = `<h1>What a bot may do without asking</h1>
  <p>Each thread has an approval level. Its button stands beside the text field.</p>
  <p><strong>Ask for approval</strong>: the bot waits for your answer before it runs a command, changes a file or opens a
  page.</p>
  <p><strong>Approve for me</strong>: the bot works by itself. It still asks before it sends or deletes anything.</p>
  <p>For a bot that works on your own computer, <strong>Ask before each action</strong> in the folder menu decides
  instead. It is off at first. The commands that such a bot runs there can reach all that you can, not only the folder.</p>
  <p>A bot's own rule for a kind of action goes before the level. When you deny a request, the bot stops, and waits for
  your next message.</p>`;

function signUpPage(error?: string): string {
  return webPage(
    "Sign up",
    `<h1>Create your account</h1>${errorLine(error)}
    <form method="post" action="/auth/sign-up">
      <label>Email<input name="email" type="email" autocomplete="email" required autofocus></label>
      <button>Continue</button>
    </form>
    <p class="quiet">By creating an account you agree to the <a href="/legal?tab=terms">Terms of Service</a> and
    <a href="/legal?tab=privacy">Privacy Policy</a>.</p>`,
  );
}

function newAccountPage(email: string, error?: string): string {
  return webPage(
    "Sign up",
    `<h1>Enter the code</h1>${errorLine(error)}<p>A code is on its way to ${escapeHtml(email)}.</p>
    <form method="post" action="/auth/sign-up">
      <input name="email" type="hidden" value="${escapeHtml(email)}">
      <label>Code from the email<input name="code" inputmode="numeric" autocomplete="one-time-code" required autofocus></label>
      <label>Password<input name="password" type="password" autocomplete="new-password" minlength="${PASSWORD_MIN}" required></label>
      <button>Create account</button>
    </form>`,
  );
}

function signInPage(error?: string): string {
  return webPage(
    "Sign in",
    `<h1>Sign in</h1>${errorLine(error)}
    <form method="post" action="/auth/sign-in">
      <label>Email<input name="email" type="email" autocomplete="email" required autofocus></label>
      <label>Password<input name="password" type="password" autocomplete="current-password"></label>
      <button>Sign in</button>
    </form>
    <p class="quiet">Without a password you get a code by mail.</p>
    <p class="quiet">No account yet? <a href="/auth?mode=signup">Sign up</a></p>`,
  );
}

function codePage(email: string): string {
  return webPage(
    "Sign in",
    `<h1>Enter the code</h1><p>If ${escapeHtml(email)} has an account, a code is on its way.</p>
    <form method="post" action="/auth/sign-in">
      <input name="email" type="hidden" value="${escapeHtml(email)}">
      <label>Code from the email<input name="code" inputmode="numeric" autocomplete="one-time-code" required autofocus></label>
      <button>Sign in</button>
    </form>`,
  );
}

function tokensPage(tokens: AccessTokens, userId: string, made?: string): string {
  const rows = tokens.ofUser(userId).map(
    (token) => `<article><header><strong>${escapeHtml(token.name)}</strong><code>${escapeHtml(token.beginning)}…</code>
      <form method="post" action="/settings/api-keys/${encodeURIComponent(token.tokenId)}/revoke"><button>Revoke</button></form></header></article>`,
  );
  const shown = made ? `<p>Copy this token now. It is not shown again.</p><p><code>${escapeHtml(made)}</code></p>` : "";
  return webPage(
    "API keys",
    `<h1>API keys</h1>${shown}
    <form method="post"><label>Name of a new token<input name="name" required maxlength="100"></label><button>Make token</button></form>
    ${rows.join("")}`,
  );
}

function errorLine(error?: string): string {
  return error ? `<p class="error" role="alert">${escapeHtml(error)}</p>` : "";
}
