import { type FormEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, Disclosure, Field, TextField } from "@/ui";
import type { Connection } from "./use-connection";

const MAX_ADDRESS_LENGTH = 2048;

/** Starts the sign-in, which continues in the user's browser. */
export function SignIn({ connection }: { readonly connection: Connection }) {
  const [address, setAddress] = useState("");
  const isBusy = connection.running !== undefined;
  function signInAtAddress(event: FormEvent) {
    event.preventDefault();
    if (address.trim()) void connection.begin(address.trim());
  }
  return (
    <>
      <p>{translate("organization.signInHelp")}</p>
      <Button
        variant="accent"
        size="large"
        busy={isBusy}
        onClick={() => connection.begin(APP_CONFIG.organizationPortalUrl)}
      >
        {translate(isBusy ? "organization.working" : "organization.signIn")}
      </Button>
      <Disclosure label={translate("organization.advanced")}>
        <p className="text-ink-secondary">{translate("organization.advancedHelp")}</p>
        <form className="grid grid-cols-1 justify-items-start gap-3 *:max-w-full" onSubmit={signInAtAddress}>
          <Field label={translate("organization.address")}>
            {(id) => (
              <TextField
                id={id}
                type="url"
                required
                maxLength={MAX_ADDRESS_LENGTH}
                placeholder={APP_CONFIG.organizationPortalUrl}
                autoCapitalize="none"
                autoCorrect="off"
                autoComplete="off"
                spellCheck={false}
                className="w-80 max-w-full"
                value={address}
                onChange={({ target }) => setAddress(target.value)}
              />
            )}
          </Field>
          <Button type="submit" size="large" busy={isBusy} disabled={!address.trim()}>
            {translate("organization.customSignIn")}
          </Button>
        </form>
      </Disclosure>
    </>
  );
}
