import { reasonOf } from "@shared/errors/reason";
import { Check } from "lucide-react";
import { type FormEvent, useEffect, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { Button, ErrorLine, LoadingLine, SettingsCard, TextField, useFocusAfterAction } from "@/ui";
import { CustomDomainGuide, EXAMPLE_HOST } from "./custom-domain-guide";
import { DnsRecordTable } from "./dns-record-table";
import { type CustomDomainStatus, requestCustomDomain } from "./domain-status";

const FIELD_ID = "custom-domain";

/** Gives a self-hosted server an address of the user's own. The server checks the domain before it saves it. */
export function CustomDomainCard() {
  const [status, setStatus] = useState<CustomDomainStatus>();
  /** Undefined until the user changes the connected domain. */
  const [typed, setTyped] = useState<string>();
  const domain = typed ?? status?.customDomain ?? "";
  const [isLoading, setLoading] = useState(true);
  const [loadError, setLoadError] = useState("");
  const [success, setSuccess] = useState("");
  const action = useNamedAction<"saving" | "removing">(translate("settings.domain.failed"));
  const isBusy = isLoading || action.running !== undefined;
  const form = useRef<HTMLFormElement>(null);
  useFocusAfterAction(action.running !== undefined, form);

  useEffect(() => {
    const load = new AbortController();
    requestCustomDomain({ signal: load.signal })
      .then(setStatus, (error) => load.signal.aborted || setLoadError(reasonOf(error)))
      .then(() => load.signal.aborted || setLoading(false));
    return () => load.abort();
  }, []);

  function apply(response: CustomDomainStatus | undefined) {
    setStatus(response);
    setTyped(undefined);
  }
  function change(text: string) {
    setTyped(text);
    setSuccess("");
    action.clearError();
  }
  function connect(event: FormEvent) {
    event.preventDefault();
    const wanted = domain.trim();
    if (wanted === "" || isBusy) return;
    setSuccess("");
    void action.run("saving", async () => {
      apply(await requestCustomDomain({ method: "POST", json: { domain: wanted } }));
      setSuccess(translate("settings.domain.saved"));
    });
  }
  function remove() {
    setSuccess("");
    void action.run("removing", async () => {
      apply(await requestCustomDomain({ method: "DELETE" }));
      setSuccess(translate("settings.domain.removed"));
    });
  }
  return (
    <SettingsCard title={translate("settings.domain.title")} subtitle={translate("settings.domain.subtitle")}>
      <div data-custom-domain-settings className="grid gap-4 empty:hidden">
        {isLoading && <LoadingLine>{translate("settings.domain.loading")}</LoadingLine>}
        {status && !status.supported && <p>{translate("settings.domain.serverOnly")}</p>}
        {status?.supported && (
          <>
            <form ref={form} className="grid gap-4" onSubmit={connect}>
              <div>
                <label htmlFor={FIELD_ID} className="mb-1.5 block font-medium">
                  {translate("settings.domain.label")}
                </label>
                <TextField
                  id={FIELD_ID}
                  inputMode="url"
                  placeholder={EXAMPLE_HOST}
                  autoCapitalize="none"
                  autoCorrect="off"
                  spellCheck={false}
                  disabled={isBusy}
                  value={domain}
                  onChange={({ target }) => change(target.value)}
                />
              </div>
              <DnsRecordTable domain={domain} serverIpv4={status.serverIpv4} />
              <p className="text-ink-secondary">{translate("settings.domain.httpsNeeded")}</p>
              <div className="flex flex-wrap gap-2">
                <Button
                  type="submit"
                  variant="accent"
                  size="large"
                  busy={action.running === "saving"}
                  disabled={action.running !== "saving" && (isBusy || domain.trim() === "")}
                >
                  {translate(action.running === "saving" ? "settings.domain.verifying" : "settings.domain.verify")}
                </Button>
                {status.customDomain && (
                  <Button
                    size="large"
                    busy={action.running === "removing"}
                    disabled={action.running !== "removing" && isBusy}
                    onClick={remove}
                  >
                    {translate(action.running === "removing" ? "settings.domain.removing" : "settings.domain.remove")}
                  </Button>
                )}
              </div>
            </form>
            <Addresses status={status} />
            <CustomDomainGuide status={status} />
          </>
        )}
        {success && (
          <p role="status" className="flex items-start gap-2 text-success">
            <Check className="mt-0.5 flex-none" />
            {success}
          </p>
        )}
        <ErrorLine text={action.error || loadError} />
      </div>
    </SettingsCard>
  );
}

function Addresses({ status }: { readonly status: CustomDomainStatus }) {
  const { publicUrl, customDomain, fallbackUrl } = status;
  return (
    <div className="wrap-anywhere grid gap-1 text-ink-secondary text-sm empty:hidden">
      {publicUrl && (
        <p>
          {translate("settings.domain.current")}: <span className="fact text-ink">{publicUrl}</span>
        </p>
      )}
      {customDomain && (
        <p>
          {fallbackUrl
            ? translate("settings.domain.fallback", { url: fallbackUrl })
            : translate("settings.domain.noFallback")}
        </p>
      )}
    </div>
  );
}
