import { Check } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useLoading } from "@/lib/loading/use-loading";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { Button, ErrorLine, LoadError, LoadingRows, SettingsCard, TextField, useFocusAfterAction } from "@/ui";
import { CustomDomainGuide, EXAMPLE_HOST } from "./custom-domain-guide";
import { DnsRecordTable } from "./dns-record-table";
import { type CustomDomainStatus, requestCustomDomain } from "./domain-status";

const FIELD_ID = "custom-domain";

/** Gives a self-hosted server an address of the user's own. The server checks the domain before it saves it. */
export function CustomDomainCard() {
  const loading = useLoading(requestCustomDomain);
  const { status: loadStatus, value: status } = loading.loaded;
  /** Undefined until the user changes the connected domain. */
  const [typed, setTyped] = useState<string>();
  const domain = typed ?? status?.customDomain ?? "";
  const isLoading = loadStatus === "loading";
  const [success, setSuccess] = useState("");
  const action = useNamedAction<"saving" | "removing", string>({
    title: translate("settings.domain.title"),
    fallbackError: translate("settings.domain.failed"),
    doneNotice: (text) => ({ text }),
  });
  const isBusy = isLoading || action.running !== undefined;
  const form = useRef<HTMLFormElement>(null);
  useFocusAfterAction(action.running !== undefined, form);

  function showSuccess(text: string) {
    setTyped(undefined);
    setSuccess(text);
  }
  function changeDomain(text: string) {
    setTyped(text);
    setSuccess("");
    action.clearError();
  }
  function connect(event: FormEvent) {
    event.preventDefault();
    const wanted = domain.trim();
    if (wanted === "" || isBusy) return;
    setSuccess("");
    const saveDomain = async () => {
      loading.replace(await requestCustomDomain({ method: "POST", json: { domain: wanted } }));
      return translate("settings.domain.saved");
    };
    void action.run("saving", saveDomain, showSuccess);
  }
  function removeDomain() {
    setSuccess("");
    const requestRemoval = async () => {
      loading.replace(await requestCustomDomain({ method: "DELETE" }));
      return translate("settings.domain.removed");
    };
    void action.run("removing", requestRemoval, showSuccess);
  }
  return (
    <SettingsCard title={translate("settings.domain.title")} subtitle={translate("settings.domain.subtitle")}>
      <div data-custom-domain-settings className="grid gap-4 empty:hidden">
        {isLoading && <LoadingRows label={translate("settings.domain.loading")} count={1} />}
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
                  onChange={({ target }) => changeDomain(target.value)}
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
                    onClick={removeDomain}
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
        {loading.loaded.status === "failed" && <LoadError reason={loading.loaded.reason} onRetry={loading.reload} />}
        <ErrorLine text={action.error} />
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
