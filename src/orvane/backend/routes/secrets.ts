import { z } from "zod";
import type { BotSecret } from "@/lib/records/bot-profile";
import { cloudApi } from "../platform/cloud-api";
import { bareOrWrappedList, optionalFlag, optionalText } from "../platform/lenient-fields";
import { undefinedIfNotFound } from "../platform/not-found";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost } from "../router/router";
import { type BotRecord, botIdOf } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";

const SECRET_NAME_PATTERN = /^[A-Z][A-Z0-9_]{0,63}$/;
const RESERVED_PREFIX = "ZENDREL_";

/**
 * Routes for the secrets that a bot's computer receives as environment variables. Values are never logged or returned.
 */
export function registerSecretRoutes(): void {
  registerGet("/api/bots/:id/secrets", async ({ params }) => {
    const all = await listSecrets(await loadBot(params.id));
    const secrets = all.filter(({ system }) => !system).map(serializeSecret);
    return jsonResponse({ secrets, managed: all.length - secrets.length });
  });

  registerPost("/api/bots/:id/secrets", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { name, value, personal, replace } = newSecretSchema.parse(await body());
    if (!SECRET_NAME_PATTERN.test(name)) {
      throw new HttpError("Name it like an env var: letters, digits, underscores (e.g. STRIPE_KEY)");
    }
    if (name.startsWith(RESERVED_PREFIX)) throw new HttpError("ZENDREL_* names are reserved for the platform");
    if (!value) throw new HttpError("Paste the value");
    if (!replace && (await listSecrets(bot)).some((secret) => secret.name === name && hasValue(secret, personal))) {
      throw new HttpError(`${name} already has a value`, 409);
    }
    if (personal) await cloudApi.put(`${secretsPath(bot)}/${name}/personal`, { value, active: true });
    else await cloudApi.post(secretsPath(bot), { name, value, strategy: "runtime", consumer: "sandbox" });
    console.info(`[orvane secrets] ${bot.project.name}: set ${name} (${personal ? "mine" : "shared"})`);
    return jsonResponse({ ok: true }, 201);
  });

  registerDelete("/api/bots/:id/secrets/:name", async ({ params, url }) => {
    const bot = await loadBot(params.id);
    const name = params.name.toUpperCase();
    const scope = url.searchParams.get("personal") === "1" ? "/personal" : "";
    await undefinedIfNotFound(cloudApi.delete(`${secretsPath(bot)}/${encodeURIComponent(name)}${scope}`));
    console.info(`[orvane secrets] ${bot.project.name}: removed ${name}`);
    return jsonResponse({ ok: true });
  });

  registerPost("/api/bots/:id/secrets/sync", async ({ params }) => {
    const result = await cloudApi.post<object | undefined>(`${secretsPath(await loadBot(params.id))}/sync`);
    return jsonResponse({ ok: true, ...result });
  });
}

const newSecretSchema = z.object({
  name: z.string().trim().toUpperCase().catch(""),
  value: optionalText,
  personal: optionalFlag,
  /**
   * Whether the user has agreed to replace an existing value. Without this consent, the route responds with a 409 if
   * the secret already has a value.
   */
  replace: optionalFlag,
});

const secretSchema = z.object({
  identifier: optionalText,
  name: z.string(),
  effective_source: optionalText,
  configured: optionalFlag,
  system: optionalFlag,
  readonly: optionalFlag,
  can_manage_shared: optionalFlag,
  strategy: optionalText,
  consumer: optionalText,
  delivery_status: optionalText,
  delivery_blocked_reason: optionalText,
  updated_at: optionalText,
  mine: z.object({ active: optionalFlag, updated_at: optionalText }).catch({}),
});

type PlatformSecret = z.infer<typeof secretSchema>;

function secretsPath(bot: BotRecord): string {
  return `/projects/${botIdOf(bot)}/secrets`;
}

async function listSecrets(bot: BotRecord): Promise<readonly PlatformSecret[]> {
  return bareOrWrappedList("items", secretSchema).parse(await cloudApi.get(secretsPath(bot)));
}

function hasValue({ configured, mine }: PlatformSecret, personal = false): boolean {
  return (personal ? mine.active : configured) === true;
}

function serializeSecret(secret: PlatformSecret): BotSecret {
  return {
    identifier: secret.identifier,
    name: secret.name,
    source: secret.effective_source,
    configured: secret.configured,
    system: secret.system,
    readonly: secret.readonly,
    canManageShared: secret.can_manage_shared,
    strategy: secret.strategy,
    consumer: secret.consumer,
    delivery: secret.delivery_status,
    blockedReason: secret.delivery_blocked_reason ?? null,
    updatedAt: secret.mine.active ? secret.mine.updated_at : secret.updated_at,
  };
}
