import type { PageMessages } from "../host/page-messages";
import type { SecretStore } from "./secret-store";

/** Names reserved for the shell's own services; the page can neither read nor change these secrets. */
const RESERVED = /^(local-computer|design|code)\./;

/** Provider keys, which the page can store and delete but never read back. */
const CREDENTIAL_PREFIX = "credential.";

/** Reserved names behave like missing ones. */
export function registerSecretHandlers(page: Pick<PageMessages, "handle">, secrets: SecretStore): void {
  const isReserved = (name: unknown) => RESERVED.test(String(name));
  const set = async (name: unknown, value: unknown) => {
    if (isReserved(name)) throw new Error("Invalid secret name");
    await secrets.set(name, value);
  };
  const isReadable = (name: unknown) => !isReserved(name) && !String(name).startsWith(CREDENTIAL_PREFIX);
  page.handle("orvane:secret-get", (name) => (isReadable(name) ? secrets.get(name) : null));
  page.handle("orvane:secret-set", set);
  page.handle("orvane:secret-delete", async (name) => {
    if (!isReserved(name)) await secrets.delete(name);
  });
  page.handle("credential:set", (name, value) => set(`${CREDENTIAL_PREFIX}${name}`, value));
}
