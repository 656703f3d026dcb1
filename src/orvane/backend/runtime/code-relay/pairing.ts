import {
  formatIdePairingLink,
  type IdePairing,
  parseIdePairingLink,
  sameOrigin,
} from "@shared/code-remote/pairing-link";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { forgetPairedComputer, IDE_PAIRING_SECRET } from "@/lib/phone/paired-computer";
import { readSecret, writeSecret } from "@/lib/session/secrets";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { HttpError, jsonResponse } from "../../router/responses";
import { hasStatus, readTunnel } from "../this-pc/tunnel-requests";
import { forgetHeartbeat } from "./heartbeat";

interface StoredPairing extends IdePairing {
  readonly pairedAt: string;
}

const CONNECTION_TIMEOUT_MS = 15_000;

const storedSchema = z.object({
  v: z.literal(1),
  tunnelId: z.string(),
  psk: z.string(),
  root: z.string(),
  name: z.string(),
  api: z.string(),
  pairedAt: z.string(),
});

/** The stored pairing. It is read from the secret store only once. */
let stored: Promise<StoredPairing | undefined> | undefined;

export async function requireIdePairing(): Promise<IdePairing> {
  const pairing = await storedPairing();
  if (!pairing) throw new HttpError("Pair this phone with Orvane Code first", 409);
  return pairing;
}

export async function readPairing(): Promise<Response> {
  return jsonResponse(serializePairing(await storedPairing()));
}

export async function pairWithComputer(link: unknown): Promise<Response> {
  const pairing = typeof link === "string" ? parseIdePairingLink(link) : undefined;
  if (!pairing) {
    const advice = "Copy it again from Orvane Code's Settings → Phone access.";
    throw new HttpError(`That is not an Orvane Code pairing code. ${advice}`);
  }
  if (!isOwnPlatform(pairing)) {
    const host = URL.canParse(pairing.api) ? new URL(pairing.api).host : pairing.api;
    const advice = "Sign both in to the same account.";
    throw new HttpError(`That computer is signed in to a different Orvane (${host}). ${advice}`);
  }
  const { isLive } = await readTunnel(pairing.tunnelId, { timeoutMs: CONNECTION_TIMEOUT_MS }).catch((error) => {
    if (!hasStatus(error, 404)) throw error;
    const advice = "Sign in to the same account in Orvane Code.";
    throw new HttpError(`This computer is not on your Orvane account. ${advice}`, 404);
  });
  const record = { ...pairing, pairedAt: new Date().toISOString() };
  if (!(await writeSecret(IDE_PAIRING_SECRET, JSON.stringify(record)))) {
    throw new HttpError("The pairing could not be stored. Allow this page to store data, then try again.", 500);
  }
  stored = Promise.resolve(record);
  forgetHeartbeat();
  return jsonResponse({ ...serializePairing(record), online: isLive });
}

export async function unpairComputer(): Promise<Response> {
  await forgetPairedComputer();
  stored = Promise.resolve(undefined);
  forgetHeartbeat();
  return jsonResponse(serializePairing(undefined));
}

function storedPairing(): Promise<StoredPairing | undefined> {
  stored ??= readSecret(IDE_PAIRING_SECRET).then((text) => {
    const record = storedSchema.safeParse(tryParseJson(text ?? "")).data;
    return record && parseIdePairingLink(formatIdePairingLink(record)) ? record : undefined;
  });
  return stored;
}

function serializePairing(pairing: StoredPairing | undefined): object {
  if (!pairing) return { paired: false };
  const { name, pairedAt } = pairing;
  return { paired: true, name, pairedAt, sameAccount: isOwnPlatform(pairing) };
}

function isOwnPlatform({ api }: IdePairing): boolean {
  return sameOrigin(api, APP_CONFIG.backendUrl);
}
