import { useRef } from "react";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { formatDateTime } from "@/lib/time/clock-time";
import { Button, Disclosure, ErrorLine, SettingsCard, useFocusAfterAction } from "@/ui";
import { Enrolment } from "./enrolment";
import { SignIn } from "./sign-in";
import { type Connection, type ConnectionState, type OrganizationBridge, useConnection } from "./use-connection";

/** The "Organisation" section of the settings: connects this desktop to the models of the user's company. */
export function OrganizationSettings() {
  const bridge = desktopBridge()?.organization;
  if (!bridge || isRemoteClient()) return <p>{translate("organization.zoravarOnly")}</p>;
  return <OrganizationConnection bridge={bridge} />;
}

function OrganizationConnection({ bridge }: { readonly bridge: OrganizationBridge }) {
  const connection = useConnection(bridge);
  const { state, error, running } = connection;
  const content = useRef<HTMLDivElement>(null);
  useFocusAfterAction(running !== undefined, content);
  return (
    <>
      <p className="text-ink-secondary">{translate("organization.additive")}</p>
      <SettingsCard title={translate("settings.section.organization")} subtitle={translate("organization.privacy")}>
        <div ref={content} className="grid grid-cols-1 justify-items-start gap-3">
          {state ? (
            <ConnectionView state={state} connection={connection} />
          ) : (
            <>
              <p role="status" className={error ? "text-danger" : "text-ink-secondary"}>
                {error || translate("organization.loading")}
              </p>
              <Button busy={running !== undefined} onClick={connection.refresh}>
                {translate("organization.refresh")}
              </Button>
            </>
          )}
        </div>
      </SettingsCard>
    </>
  );
}

interface ConnectionViewProps {
  readonly state: ConnectionState;
  readonly connection: Connection;
}

function ConnectionView({ state, connection }: ConnectionViewProps) {
  const { status, message, enrollment } = state;
  const expiresAt = enrollment?.expiresAt ?? state.expiresAt;
  return (
    <>
      {message && <p role="status">{message}</p>}
      {status === "signed-out" && <SignIn connection={connection} />}
      {status === "connecting" && (
        <>
          <p>{translate("organization.browserConsent")}</p>
          {enrollment && (
            <Disclosure label={translate("organization.securityDetails")}>
              <p className="text-ink-secondary">{translate("organization.securityDetailsHelp")}</p>
              <p>
                <span className="block text-ink-secondary text-sm">{translate("organization.code")}</span>
                <code dir="ltr" className="select-all font-mono font-semibold text-xl tracking-widest">
                  {enrollment.userCode}
                </code>
              </p>
            </Disclosure>
          )}
          <Button busy={connection.running !== undefined} onClick={connection.cancel}>
            {translate("organization.cancel")}
          </Button>
        </>
      )}
      {(status === "connected" || status === "reauth-required" || status === "unavailable") && (
        <Enrolment state={state} connection={connection} />
      )}
      {expiresAt !== undefined && (
        <p className="text-ink-secondary text-sm">
          {translate("organization.expires", {
            date: formatDateTime(expiresAt),
          })}
        </p>
      )}
      <ErrorLine text={connection.error} />
    </>
  );
}
