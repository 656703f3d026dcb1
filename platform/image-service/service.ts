import { Hono } from "hono";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import type { User, Users } from "../accounts/users";
import type { Installation, Installations } from "../channels/installations";
import type { WebUserOf } from "../channels/pages";
import type { Platform, Service } from "../platform";
import type { InProject } from "../projects/project-routes";
import { openEncryption } from "../records/encryption";
import { jsonBody } from "../server/json-body";
import { drawAbstractPicture } from "./abstract-picture";
import { openServiceKeys } from "./keys";
import { integrationsPage } from "./pages";

const PATH = "/projects/:projectId/channels/quarnel";

/** The subscription data that the stand-in returns for every account. */
const PLAN = {
  plan: "Studio",
  credits: 12_500,
  makerCaps: [
    { label: "Images", remainingToday: 20, dailyLimit: 20 },
    { label: "Audio minutes", remainingToday: 10, dailyLimit: 10 },
  ],
};

/**
 * Connects bots to the image-generation service, and stands in for that service. A connection is a channel of the bot,
 * so `openChannels` handles disconnecting it. No response contains the API key.
 */
export function openImageService(
  { records, folder }: Pick<Platform, "records" | "folder">,
  installations: Installations,
  users: Pick<Users, "byId">,
  webUserOf: WebUserOf,
): Service {
  const keys = openServiceKeys(records);
  const { encrypt, decrypt } = openEncryption(folder);
  const routes = new Hono<InProject>();

  routes.get(`${PATH}/installation`, (context) => {
    const installation = installations.find(context.var.project.projectId, "quarnel");
    // Respond with null instead of 404, because browsers log each 404 as an error.
    return context.json(installation ? describeInstallation(installation) : null);
  });

  routes.post(`${PATH}/connect`, jsonBody(z.object({ api_key: z.string().max(1000) })), (context) => {
    const { api_key: key } = context.req.valid("json");
    const owner = ownerOf(key);
    if (!owner) {
      return context.json(
        { message: "Quarnel refused this key. Create a new one in Quarnel under Integrations." },
        400,
      );
    }
    const { projectId } = context.var.project;
    const details = { accountLabel: owner.email };
    return context.json(
      describeInstallation(
        installations.connect({ projectId, channel: "quarnel", details, encryptedKey: encrypt(key) }),
      ),
    );
  });

  /** Generates an image for the agent's tools. */
  routes.post(`${PATH}/images`, jsonBody(z.object({ description: z.string().trim().min(1).max(4000) })), (context) => {
    const key = installations.find(context.var.project.projectId, "quarnel")?.encryptedKey;
    if (!key || !ownerOf(decrypt(key))) {
      return context.json({ message: "Quarnel isn't connected to this project.", code: "quarnel_not_connected" }, 409);
    }
    const picture = drawAbstractPicture(context.req.valid("json").description);
    return context.body(new Uint8Array(picture), 200, { "content-type": "image/png" });
  });

  return { api: new Hono<SignedIn>().route("/", routes), pages: integrationsPage(keys, webUserOf) };

  function ownerOf(key: string): User | undefined {
    const known = keys.find(key);
    return known && users.byId(known.userId);
  }

  function describeInstallation({ details, encryptedKey }: Installation): object {
    const owner = encryptedKey && ownerOf(decrypt(encryptedKey));
    if (!owner) return { ...details, keyRejected: true };
    return { ...details, keyRejected: false, account: { email: owner.email, ...PLAN } };
  }
}
