import { type Context, Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import type { AuditTrail } from "../audit/audit-trail";
import type { Environment } from "../computer/machine/machine";
import type { Platform, Service } from "../platform";
import type { InProject } from "../projects/project-routes";
import { openEncryption } from "../records/encryption";
import { jsonBody } from "../server/json-body";
import { isReservedName } from "./reserved-names";

const PATH = "/projects/:projectId/secrets";

/** The maximum size of a value. Together, these limits keep a program's environment below the system's limit. */
const VALUE_BYTES_MAX = 16_000;
const SECRETS_MAX = 100;

const name = z
  .string()
  .regex(/^[A-Z][A-Z0-9_]{0,63}$/)
  .refine((name) => !isReservedName(name), {
    error: ({ input }) => `${input} controls how programs run, so a secret can't have this name. Choose another one.`,
  });

const value = z
  .string()
  .min(1)
  .refine((value) => !value.includes("\0"), "It can't contain a null character")
  .refine((value) => Buffer.byteLength(value) <= VALUE_BYTES_MAX, `It can be at most ${VALUE_BYTES_MAX} bytes long`);

const secretSchema = z.object({
  projectId: z.string(),
  name: z.string(),
  /** The owner of a personal secret; null for a shared one. */
  userId: z.string().nullable(),
  encrypted: z.string(),
  updatedAt: z.string(),
});

type Secret = z.infer<typeof secretSchema>;

export interface Secrets extends Service {
  /** Returns the environment variables for a user's computers in a project. Null leaves out personal secrets. */
  environmentOf(projectId: string, userId: string | null): Environment;
}

/** The service for the secrets of bots. Values are encrypted on disk, and no response contains a value. */
export function openSecrets(
  { records, folder, address }: Pick<Platform, "records" | "folder" | "address">,
  audit: AuditTrail,
): Secrets {
  const secrets = records("secrets", secretSchema);
  const { encrypt, decrypt } = openEncryption(folder);
  const routes = new Hono<InProject>();

  routes.get(PATH, (context) => {
    const { project, user } = context.var;
    const system = Object.keys(systemSecrets(project.projectId)).map((name) => describeSecret(name));
    const own = effectiveSecrets(project.projectId, user.userId).map((secret) => {
      const isShared = secrets.get(idOf({ ...secret, userId: null })) !== undefined;
      return describeSecret(secret.name, secret, isShared);
    });
    return context.json({ items: [...own, ...system] });
  });

  routes.post(PATH, jsonBody(z.object({ name, value })), (context) => {
    const { name, value } = context.req.valid("json");
    return context.json(save(context, name, value, null), 201);
  });

  routes.put(`${PATH}/:name/personal`, jsonBody(z.object({ value })), (context) => {
    const wanted = name.safeParse(context.req.param("name"));
    if (!wanted.success) {
      const message = wanted.error.issues[0]?.message ?? "That name can't be used";
      return context.json({ message, code: "invalid_request" }, 400);
    }
    return context.json(save(context, wanted.data, context.req.valid("json").value, context.var.user.userId));
  });

  routes.delete(`${PATH}/:name`, (context) => remove(context, context.req.param("name"), null));

  routes.delete(`${PATH}/:name/personal`, (context) =>
    remove(context, context.req.param("name"), context.var.user.userId),
  );

  // Nothing to do: every program gets the current values when it starts.
  routes.post(`${PATH}/sync`, (context) => context.json({}));

  return {
    api: new Hono<SignedIn>().route("/", routes),
    environmentOf(projectId, userId) {
      const delivered = effectiveSecrets(projectId, userId).filter(({ name }) => !isReservedName(name));
      const values = delivered.map(({ name, encrypted }) => [name, decrypt(encrypted)]);
      return { ...Object.fromEntries(values), ...systemSecrets(projectId) };
    },
    eraseBot: (projectId) => secrets.purge((_, secret) => secret.projectId === projectId),
  };

  function systemSecrets(projectId: string): Environment {
    return { ZENDREL_API_URL: `${address}/v1`, ZENDREL_PROJECT_ID: projectId };
  }

  /** Returns the effective secrets, sorted by name. A personal secret overrides the shared one of the same name. */
  function effectiveSecrets(projectId: string, userId: string | null): Secret[] {
    const ofProject = secrets.values().filter((secret) => secret.projectId === projectId);
    const personalLast = [null, userId].flatMap((owner) => ofProject.filter((secret) => secret.userId === owner));
    const byName = new Map(personalLast.map((secret) => [secret.name, secret]));
    return [...byName.values()].sort((one, other) => one.name.localeCompare(other.name));
  }

  function save(context: Context<InProject>, name: string, value: string, userId: string | null): object {
    const { projectId } = context.var.project;
    const others = effectiveSecrets(projectId, context.var.user.userId).filter((secret) => secret.name !== name);
    if (others.length >= SECRETS_MAX) {
      throw new HTTPException(400, { message: `A bot can have at most ${SECRETS_MAX} secrets. Remove one first.` });
    }
    const secret = { projectId, name, userId, encrypted: encrypt(value), updatedAt: new Date().toISOString() };
    secrets.put(idOf(secret), secret);
    if (!userId) audit.record({ projectId, actor: "human", action: "set", resource: "secret", summary: name });
    return describeSecret(name, secret);
  }

  function remove(context: Context<InProject>, name: string, userId: string | null): Response {
    const { projectId } = context.var.project;
    const id = idOf({ projectId, name, userId });
    if (!secrets.get(id)) return context.json({ message: "There is no such secret" }, 404);
    secrets.purge((other) => other === id);
    if (!userId) audit.record({ projectId, actor: "human", action: "removed", resource: "secret", summary: name });
    return context.json({});
  }
}

function idOf({ projectId, name, userId }: Pick<Secret, "projectId" | "name" | "userId">): string {
  return `${projectId}/${userId ?? "shared"}/${name}`;
}

/**
 * Converts a secret to its API representation. A secret without a record is a system secret. `isShared` tells whether
 * there is a shared secret of this name, which a personal one may override.
 */
function describeSecret(name: string, secret?: Secret, isShared = !secret?.userId): object {
  // Secrets with reserved names may exist, because earlier versions accepted them.
  const isBlocked = secret !== undefined && isReservedName(name);
  return {
    identifier: name,
    name,
    effective_source: secret?.userId ? "mine" : "shared",
    configured: isShared,
    system: !secret,
    readonly: !secret,
    can_manage_shared: Boolean(secret),
    strategy: "runtime",
    consumer: "sandbox",
    delivery_status: isBlocked ? "blocked" : "available",
    delivery_blocked_reason: isBlocked ? `${name} controls how programs start, so a secret can't set it.` : null,
    updated_at: secret?.updatedAt,
    mine: secret?.userId ? { active: true, updated_at: secret.updatedAt } : null,
  };
}
