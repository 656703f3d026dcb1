import { readFile } from "node:fs/promises";
import { ignored } from "@shared/errors/ignored";
import type { SecretStore } from "../../secrets/secret-store";

const SECRET_NAME = "design.mobbin-api-secret";
const VARIABLE = "ORVANE_MOBBIN_API_SECRET";
const ASSIGNMENT = new RegExp(`^[ \\t]*${VARIABLE}[ \\t]*=[ \\t]*(["']?)([\\w.-]{16,256})\\1[ \\t\\r]*$`, "m");

export interface KeySources {
  readonly secrets: Pick<SecretStore, "get" | "set">;
  readonly environment: NodeJS.ProcessEnv;
  /** The path of the checkout's dotenv file; undefined in a release. */
  readonly dotenvFile: string | undefined;
}

/** Returns the key of the screens service. A key from the environment or the dotenv file is stored for later runs. */
export async function findServiceKey({ secrets, environment, dotenvFile }: KeySources): Promise<string | null> {
  const stored = await secrets.get(SECRET_NAME);
  if (stored) return stored;
  const text = dotenvFile && (await readFile(dotenvFile, "utf8").catch(ignored("there is no such file", "")));
  const key = environment[VARIABLE]?.trim() || (text && keyFromDotenv(text));
  if (!key) return null;
  await secrets.set(SECRET_NAME, key).catch(ignored("without a keyring, it is looked up again each time"));
  return key;
}

function keyFromDotenv(text: string): string | undefined {
  return ASSIGNMENT.exec(text)?.[2];
}
