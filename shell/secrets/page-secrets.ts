import type { PageMessages } from "../host/page-messages";
import type { SecretStore } from "./secret-store";

/** Names reserved for the shell's own services; the page can neither read nor change these secrets. */
const RESERVED = /^(local-computer|design|code)\./;

/** Registers the page's channels to the secret store. Reading a reserved name looks like reading a missing one. */
export function registerSecretHandlers(page: PageMessages, secrets: SecretStore): void {
  const isReserved = (name: unknown) => RESERVED.test(String(name));
  const set = async (name: unknown, value: unknown) => {
    if (isReserved(name)) throw new Error("Invalid secret name");
    await secrets.set(name, value);
  };
  page.handle("orvane:secret-get", (name) => (isReserved(name) ? null : secrets.get(name)));
  page.handle("orvane:secret-set", set);
  page.handle("orvane:secret-delete", async (name) => {
    if (!isReserved(name)) await secrets.delete(name);
  });
  page.handle("credential:set", (name, value) => set(`credential.${name}`, value));
}
