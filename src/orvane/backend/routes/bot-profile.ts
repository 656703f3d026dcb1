import { errorResponse, jsonResponse } from "../router/responses";
import { type RouteContext, registerDelete, registerGet, registerPatch, registerPost } from "../router/router";
import { loadBot } from "../runtime/bots/load-bots";
import { renameBot } from "../runtime/bots/projects";
import { refreshBotAgent } from "../runtime/bots/refresh-agent";
import { auditHistory } from "../runtime/profile/audit-history";
import { botOverview, soulDocument, systemPrompt } from "../runtime/profile/bot-views";
import { listBotSkills, readSkillText, setBotSkill } from "../runtime/skills/bot-skills";
import { changedBotResponse } from "./changed-bot";
import { registerMemoryRoutes } from "./memory";

/** Routes for the views of a bot's settings panel, its skills and its memory. */
export function registerBotProfileRoutes(): void {
  registerGet("/api/bots/:id/overview", async ({ params }) => {
    const bot = await loadBot(params.id);
    return jsonResponse(botOverview(bot, await refreshBotAgent(bot)));
  });

  registerGet("/api/bots/:id/soul", async ({ params }) => jsonResponse(await readSoul(params.id)));

  // The platform keeps no separate soul file that could drift, so the actions that resolve a drift change nothing.
  registerPost("/api/bots/:id/soul/:action", async ({ params }) =>
    jsonResponse({ ...(await readSoul(params.id)), file: "" }),
  );

  registerGet("/api/bots/:id/system-prompt", async ({ params }) => {
    const bot = await loadBot(params.id);
    return jsonResponse(systemPrompt(bot, (await refreshBotAgent(bot)).agent));
  });

  registerGet("/api/bots/:id/history", async ({ params, url }) => {
    const bot = await loadBot(params.id);
    const threadId = url.searchParams.get("threadId") || bot.activeThreadId;
    const rows = threadId ? await auditHistory(bot, threadId) : [];
    return jsonResponse({ rows, revision: String(rows.length) });
  });

  registerPost("/api/bots/:id/history/rollback", () => errorResponse("Rollback is not available on Orvane", 409));

  registerGet("/api/bots/:id/skills", async ({ params }) =>
    jsonResponse({ skills: await listBotSkills(await loadBot(params.id)), staged: [] }),
  );
  registerGet("/api/bots/:id/skills/:name", async ({ params }) => jsonResponse(await readSkillText(params.name)));
  registerPost("/api/bots/:id/skills/:name", setSkillEnabled);
  registerPatch("/api/bots/:id/skills/:name", setSkillEnabled);
  registerDelete("/api/bots/:id/skills/:name", setSkillEnabled);

  registerMemoryRoutes();

  registerPost("/api/bots/:id/profile", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { name } = await body();
    if (typeof name === "string" && name.trim()) await renameBot(bot, name.trim());
    return changedBotResponse(bot);
  });
}

async function readSoul(botId: string) {
  return soulDocument((await refreshBotAgent(await loadBot(botId))).agent);
}

async function setSkillEnabled({ request, params, body }: RouteContext<"id" | "name">): Promise<Response> {
  const isOn = request.method !== "DELETE" && (await body()).enabled !== false;
  await setBotSkill(await loadBot(params.id), params.name, isOn);
  return jsonResponse({ ok: true });
}
