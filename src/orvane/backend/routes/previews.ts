import { ignored } from "@shared/errors/ignored";
import { desktopBridge } from "@/lib/bridge/bridge";
import { getToken } from "@/lib/session/identity";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { HttpError, jsonResponse } from "../router/responses";
import { registerGet, registerPost } from "../router/router";
import { loadBot } from "../runtime/bots/load-bots";
import { liveRecordFor } from "../runtime/threads/live-threads";
import { ensureRuntimeReady } from "../runtime/turns/computer/ready-runtime";

const COOKIE_TIMEOUT_MS = 15_000;

/** Routes for previewing web pages served from a bot's computer. */
export function registerPreviewRoutes(): void {
  registerPost("/api/preview/auth", async () => {
    const token = await getToken();
    if (!token) throw new HttpError("Sign in to Orvane to continue", 401);
    const [isWindowSignedIn, cookieStatus] = await Promise.all([signInByHeader(token), signInByCookie(token)]);
    console.info(
      `[orvane preview] sign-in: ${desktopBridge()?.orvane?.previewAuth ? "in the window" : "without a window"}, cookie ${cookieStatus ?? "network error"}`,
    );
    const hasCookie = cookieStatus !== undefined && cookieStatus >= 200 && cookieStatus < 300;
    if (!isWindowSignedIn && !hasCookie) {
      throw new HttpError(`Preview sign-in failed (${cookieStatus ?? "network"})`, cookieStatus ?? 502);
    }
    return jsonResponse({ ok: true, via: isWindowSignedIn ? "header" : "cookie" });
  });

  registerGet("/api/bots/:id/preview-url", async ({ params, url }) => {
    const bot = await loadBot(params.id);
    const threadId = url.searchParams.get("threadId") || bot.activeThreadId;
    if (!threadId) throw new HttpError("This bot has no thread yet");
    const port = Number(url.searchParams.get("port"));
    if (!Number.isInteger(port) || port < 1 || port > 65_535) throw new HttpError("port must be 1–65535");
    const path = url.searchParams.get("path") ?? "/";
    if (!path.startsWith("/")) throw new HttpError("path must start with /");
    const live = liveRecordFor(bot, threadId);
    await ensureRuntimeReady(live);
    const label = `localhost:${port}${path === "/" ? "" : path}`;
    return jsonResponse({ url: live.handle.previewUrl(port, path), label });
  });
}

/** Asks the desktop shell to add the auth header to every preview request. Returns whether that succeeded. */
async function signInByHeader(token: string): Promise<boolean> {
  const previewAuth = desktopBridge()?.orvane?.previewAuth;
  if (!previewAuth) return false;
  try {
    await previewAuth(APP_CONFIG.backendUrl, token);
    return true;
  } catch (error) {
    console.warn("[orvane preview] header auth unavailable:", error);
    return false;
  }
}

/** Requests the preview cookie. Returns the HTTP status, or undefined on a network error or a timeout. */
async function signInByCookie(token: string): Promise<number | undefined> {
  return fetch(`${APP_CONFIG.backendUrl}/p/auth`, {
    method: "POST",
    headers: { authorization: `Bearer ${token}` },
    credentials: "include",
    signal: AbortSignal.timeout(COOKIE_TIMEOUT_MS),
  }).then(({ status }) => status, ignored("the preview reports that the sign-in failed"));
}
