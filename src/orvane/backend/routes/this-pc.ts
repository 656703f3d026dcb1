import { ignored } from "@shared/errors/ignored";
import { undefinedIfNotFound } from "../platform/not-found";
import { errorResponse, HttpError, jsonResponse } from "../router/responses";
import { registerGet, registerPost } from "../router/router";
import { emitBotFrame } from "../runtime/bots/bot-events";
import { botIdOf } from "../runtime/bots/bot-record";
import { ensureBotsLoaded, loadBot } from "../runtime/bots/load-bots";
import { readBotPrefs, saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { readComputerAskPolicy, setComputerAskPolicy } from "../runtime/this-pc/ask-policy";
import { startLivenessWatch } from "../runtime/this-pc/liveness";
import { localComputerBridge } from "../runtime/this-pc/local-computer";
import { pairThisComputer } from "../runtime/this-pc/pairing";
import { answerComputerAsk, installPermissionListener } from "../runtime/this-pc/permission-asks";
import { endRunsOfRemovedThreads } from "../runtime/this-pc/runs";
import { findScreenshot, installScreenshotDelivery } from "../runtime/this-pc/screenshots";
import { shareExecutionTargets } from "../runtime/this-pc/session-execution";
import { shareFolder } from "../runtime/this-pc/share-folder";
import { syncThreadFolders } from "../runtime/this-pc/thread-folders";

const PATH_MAX = 4096;

/** Routes for the bots' work on the user's own computer. */
export function registerThisPcRoutes(): void {
  installScreenshotDelivery();
  installPermissionListener();
  startLivenessWatch();
  shareExecutionTargets();
  endRunsOfRemovedThreads();
  if (localComputerBridge())
    void import("../runtime/turns/open-waiting-threads").then((module) => module.openWaitingThreads());

  registerGet("/api/local-computer", async () => {
    const bridge = localComputerBridge();
    if (!bridge) return jsonResponse({ available: false, state: null });
    ensureBotsLoaded().then(syncThreadFolders, ignored("the next status request tries again"));
    return jsonResponse({ available: true, state: await bridge.status() });
  });

  registerGet("/api/computer-screens/:name", async ({ params, url }) => {
    await ensureBotsLoaded().catch(ignored("then only this device is searched"));
    const picture = await findScreenshot(params.name, url.searchParams.get("thread") ?? "");
    if (!picture) return errorResponse("Screenshot not available", 404);
    return new Response(picture, { headers: { "content-type": picture.type, "cache-control": "max-age=86400" } });
  });

  registerPost("/api/local-computer/connect", async () => jsonResponse({ state: await pairThisComputer() }));

  registerPost("/api/local-computer/folder", async ({ body }) => {
    const bridge = requireBridge("Choosing a folder needs Orvane Zoravar");
    const { current } = await body();
    return jsonResponse({ folder: await bridge.pickFolder(typeof current === "string" ? current : undefined) });
  });

  registerPost("/api/local-computer/share-folder", async ({ body }) => {
    const bridge = requireBridge("This PC threads need Orvane Zoravar");
    const { botId, folder } = await body();
    if (typeof folder !== "string" || folder === "" || folder.length > PATH_MAX || folder.includes("\0")) {
      throw new HttpError("No folder to share");
    }
    return jsonResponse(await shareFolder(bridge, await loadBot(String(botId)), folder));
  });

  registerGet("/api/bots/:id/computer-approvals", async ({ params }) =>
    jsonResponse(await readComputerAskPolicy(await loadBot(params.id))),
  );

  registerPost("/api/bots/:id/computer-approvals", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const ask = (await body()).ask === true;
    const { computer: _, ...approvalRules } = readBotPrefs(botIdOf(bot)).approvalRules ?? {};
    saveBotPrefs(botIdOf(bot), { computerAutoRun: !ask, approvalRules });
    emitBotFrame(bot);
    await undefinedIfNotFound(setComputerAskPolicy(bot, ask));
    return jsonResponse(await readComputerAskPolicy(bot));
  });

  registerPost("/api/local-computer/asks/:id", async ({ params, body }) => {
    const { decision } = await body();
    const isWaiting = answerComputerAsk(params.id, decision === "allow" ? "allow" : "deny");
    return isWaiting ? jsonResponse({ ok: true }) : errorResponse("That request is no longer waiting", 409);
  });

  registerPost("/api/local-computer/stop", async () =>
    jsonResponse({ state: await requireBridge("Needs Orvane Zoravar").halt("Stopped in Orvane Zoravar") }),
  );
  registerPost("/api/local-computer/resume", async () =>
    jsonResponse({ state: await requireBridge("Needs Orvane Zoravar").resume() }),
  );
}

function requireBridge(message: string) {
  const bridge = localComputerBridge();
  if (!bridge) throw new HttpError(message, 409);
  return bridge;
}
