import { createHmac, timingSafeEqual } from "node:crypto";

const HEADER = encode({ alg: "HS256", typ: "JWT" });

export function signClaims(claims: object, key: string): string {
  const content = `${HEADER}.${encode(claims)}`;
  return `${content}.${signatureOf(content, key)}`;
}

/** Returns a token's claims, or undefined if its signature is wrong or it has expired. */
export function readClaims(token: string, key: string): Record<string, unknown> | undefined {
  const claims = readExpiredClaims(token, key);
  const isExpired = typeof claims?.exp === "number" && claims.exp * 1000 <= Date.now();
  return isExpired ? undefined : claims;
}

/** Like `readClaims`, but also accepts an expired token. */
export function readExpiredClaims(token: string, key: string): Record<string, unknown> | undefined {
  const [header, body, signature] = token.split(".");
  if (!header || !body || !signature) return undefined;
  const expected = Buffer.from(signatureOf(`${header}.${body}`, key));
  const actual = Buffer.from(signature);
  if (actual.length !== expected.length || !timingSafeEqual(actual, expected)) return undefined;
  return JSON.parse(Buffer.from(body, "base64url").toString("utf8"));
}

function encode(value: object): string {
  return Buffer.from(JSON.stringify(value)).toString("base64url");
}

function signatureOf(content: string, key: string): string {
  return createHmac("sha256", key).update(content).digest("base64url");
}
