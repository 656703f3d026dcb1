import { createCipheriv, createDecipheriv, hkdfSync, randomBytes } from "node:crypto";
import { expect, test } from "vitest";
import { deriveIdePairingKeys, type IdeDirection, openSealedIdeFile, sealIdeMessage } from "./sealed-file";

const LABEL = "orvane-code-remote-v1";
const secret = randomBytes(32);
const psk = secret.toString("base64url");
const record = { text: "Grüße 👋", list: [1, null, { deep: true }] };

/** A second implementation of the protocol, based on Node.js's own cryptography. */
const reference = {
  key: (info: string, length = 32) => Buffer.from(hkdfSync("sha256", secret, LABEL, info, length)),
  seal(direction: IdeDirection, name: string, value: unknown): string {
    const iv = randomBytes(12);
    const cipher = createCipheriv("aes-256-gcm", this.key(direction), iv);
    cipher.setAAD(Buffer.from(`${LABEL}|${direction}|${name}`));
    const ct = Buffer.concat([cipher.update(JSON.stringify(value)), cipher.final(), cipher.getAuthTag()]);
    const kid = this.key("kid", 9).toString("base64url");
    return JSON.stringify({ v: 1, kid, alg: "A256GCM", iv: iv.toString("base64url"), ct: ct.toString("base64url") });
  },
  open(direction: IdeDirection, name: string, text: string): unknown {
    const { iv, ct } = JSON.parse(text);
    const sealed = Buffer.from(ct, "base64url");
    const decipher = createDecipheriv("aes-256-gcm", this.key(direction), Buffer.from(iv, "base64url"));
    decipher.setAAD(Buffer.from(`${LABEL}|${direction}|${name}`)).setAuthTag(sealed.subarray(-16));
    return JSON.parse(Buffer.concat([decipher.update(sealed.subarray(0, -16)), decipher.final()]).toString());
  },
};

test.each(["d2p", "p2d"] as const)("seals and opens %s files like the reference", async (direction) => {
  const keys = await deriveIdePairingKeys(psk);
  const sealed = await sealIdeMessage(keys, direction, "state", record);
  expect(reference.open(direction, "state", sealed)).toEqual(record);
  expect(await openSealedIdeFile(keys, direction, "state", reference.seal(direction, "state", record))).toEqual(record);
  expect(await sealIdeMessage(keys, direction, "state", record)).not.toBe(sealed);
});

test("refuses everything that was not sealed for this place", async () => {
  const keys = await deriveIdePairingKeys(psk);
  const sealed = await sealIdeMessage(keys, "d2p", "state", record);
  const envelope = JSON.parse(sealed);
  const withChanges = (changes: object) => JSON.stringify({ ...envelope, ...changes });
  const flipped = (envelope.ct.startsWith("A") ? "B" : "A") + envelope.ct.slice(1);
  const other = await deriveIdePairingKeys(randomBytes(32).toString("base64url"));
  const openSealed = (text: string, direction: IdeDirection = "d2p", name = "state", by = keys) =>
    openSealedIdeFile(by, direction, name, text).then(
      () => "opened",
      ({ name, reason }) => `${name}: ${reason}`,
    );
  expect(await openSealed(sealed)).toBe("opened");
  expect(await openSealed("{")).toBe("IdeRemoteError: malformed");
  expect(await openSealed("null")).toBe("IdeRemoteError: malformed");
  expect(await openSealed(withChanges({ v: "1" }))).toBe("IdeRemoteError: malformed");
  expect(await openSealed(sealed, "d2p", "state", other)).toBe("IdeRemoteError: wrong-key");
  expect(await openSealed(sealed, "p2d")).toBe("IdeRemoteError: unauthenticated");
  expect(await openSealed(sealed, "d2p", "agent:1")).toBe("IdeRemoteError: unauthenticated");
  expect(await openSealed(withChanges({ ct: flipped }))).toBe("IdeRemoteError: unauthenticated");
  expect(await openSealed(withChanges({ iv: "*" }))).toBe("IdeRemoteError: unauthenticated");
});

test("a key is derived once, and again after a failure", async () => {
  expect(deriveIdePairingKeys(psk)).toBe(deriveIdePairingKeys(psk));
  const broken = deriveIdePairingKeys("not base64url!");
  await expect(broken).rejects.toMatchObject({ reason: "malformed" });
  expect(deriveIdePairingKeys("not base64url!")).not.toBe(broken);
  await expect(deriveIdePairingKeys("not base64url!")).rejects.toThrow();
});
