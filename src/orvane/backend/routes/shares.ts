import { z } from "zod";
import type { ThreadShare } from "@/lib/records/share";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { cloudApi } from "../platform/cloud-api";
import { bareOrWrappedList, optionalFlag, optionalText } from "../platform/lenient-fields";
import { undefinedIfNotFound } from "../platform/not-found";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost } from "../router/router";
import { type BotRecord, botIdOf } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { firstValidTime } from "../runtime/bots/platform-records";

const CONVERSATION_LABEL = "Conversation";

/** Routes for a thread's public links. */
export function registerShareRoutes(): void {
  registerGet("/api/bots/:id/threads/:threadId/shares", async ({ params }) => {
    const shares = await listShares(await loadBot(params.id), params.threadId);
    return jsonResponse({ shares: shares.map(serializeShare) });
  });

  registerPost("/api/bots/:id/threads/:threadId/shares", async ({ params, body, attempt }) => {
    const bot = await loadBot(params.id);
    const wanted = newShareSchema.safeParse(await body());
    if (!wanted.success) throw new HttpError("port must be 1–65535");
    const { port, path, interactive, expiresAt } = wanted.data;
    const label = wanted.data.label?.trim() || defaultLabel(port);
    const mode = interactive ? "interactive" : "view";
    const target = port ? { preview: { port, path, label } } : { label };
    const createShare = async () => {
      const response = await cloudApi.post(sharesPath(bot, params.threadId), {
        ...target,
        mode,
        expires_at: expiresAt,
      });
      return z.object({ share: shareSchema }).parse(response).share;
    };
    const created = await attempt.create("share", createShare, async () =>
      // The platform cannot store an attempt id with a share. An existing share with the same content is just as good.
      (await listShares(bot, params.threadId)).find(
        (share) =>
          (share.label ?? defaultLabel(share.port)) === label &&
          (!port || (share.port === port && share.path === path)) &&
          share.mode === mode &&
          firstValidTime(share.expires_at ?? "") === firstValidTime(expiresAt),
      ),
    );
    const share = serializeShare(created);
    console.info(`[orvane shares] ${bot.project.name}/${params.threadId}: created ${share.id} (${label})`);
    return jsonResponse({ share }, 201);
  });

  registerDelete("/api/bots/:id/threads/:threadId/shares/:shareId", async ({ params }) => {
    const bot = await loadBot(params.id);
    await undefinedIfNotFound(
      cloudApi.delete(`${sharesPath(bot, params.threadId)}/${encodeURIComponent(params.shareId)}`),
    );
    console.info(`[orvane shares] ${bot.project.name}/${params.threadId}: revoked ${params.shareId}`);
    return jsonResponse({ ok: true });
  });
}

/** The request body of a new share. Only an invalid port makes parsing fail. */
const newShareSchema = z.object({
  port: z.coerce.number().int().min(1).max(65_535).nullish(),
  path: z.string().startsWith("/").catch("/"),
  label: optionalText,
  interactive: optionalFlag,
  expiresAt: optionalText,
});

const shareSchema = z.object({
  share_id: z.string(),
  label: optionalText,
  port: z.number().nullish(),
  path: z.string().nullish(),
  mode: optionalText,
  created_at: optionalText,
  expires_at: z.string().nullish(),
  revoked_at: optionalText,
  resource_type: optionalText,
  proxy_path: optionalText,
});

type CloudShare = z.infer<typeof shareSchema>;

async function listShares(bot: BotRecord, threadId: string): Promise<readonly CloudShare[]> {
  const shares = bareOrWrappedList("shares", shareSchema).parse(await cloudApi.get(sharesPath(bot, threadId)));
  return shares.filter(({ revoked_at }) => !revoked_at);
}

function sharesPath(bot: BotRecord, threadId: string): string {
  return `/projects/${botIdOf(bot)}/sessions/${encodeURIComponent(threadId)}/public-shares`;
}

function defaultLabel(port: number | null | undefined): string {
  return port ? `localhost:${port}` : CONVERSATION_LABEL;
}

function serializeShare(share: CloudShare): ThreadShare {
  const { share_id: id, port, path, label = defaultLabel(port), proxy_path: proxyPath } = share;
  const isSite = share.resource_type === "preview" && port && proxyPath && label !== CONVERSATION_LABEL;
  return {
    id,
    label,
    port,
    path,
    interactive: share.mode === "interactive",
    createdAt: share.created_at,
    expiresAt: share.expires_at,
    threadUrl: `${APP_CONFIG.webUrl}/share/${encodeURIComponent(id)}`,
    previewUrl: isSite ? APP_CONFIG.backendUrl.replace(/\/v1\/?$/, "") + proxyPath : null,
  };
}
