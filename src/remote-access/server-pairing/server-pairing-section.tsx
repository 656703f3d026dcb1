import { useEffect, useState } from "react";
import { copyText } from "@/lib/clipboard/copy-text";
import { translate } from "@/lib/language/translate";
import { mapLoaded } from "@/lib/loading/loaded";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { useAuthSession } from "@/lib/session/use-auth-session";
import { Button, ErrorLine, LoadedView, QrCode, SettingsCard } from "@/ui";
import {
  canPairOthers,
  createPairingCode,
  endServerSession,
  isChatOnlySession,
  minutesLeft,
  type PairingCode,
  type PairingScope,
  readServerSessions,
  type ServerSession,
  sessionSeenText,
} from "./server-sessions";

const CLOCK_MS = 15_000;

const SCOPES: readonly PairingScope[] = ["admin", "client"];

/** Lets other devices sign in to the server of this page. Shows the reason if the current session may not do that. */
export function ServerPairingSection() {
  const session = useAuthSession();
  const mayPair = canPairOthers(session);
  if (!mayPair && !isChatOnlySession(session)) return null;
  return (
    <SettingsCard title={translate("remote.serverPairing.title")} subtitle={translate("remote.serverPairing.subtitle")}>
      {mayPair ? <ServerPairing /> : <p data-server-pairing-chat-only>{translate("remote.serverPairing.chatOnly")}</p>}
    </SettingsCard>
  );
}

function ServerPairing() {
  const [scope, setScope] = useState<PairingScope>("admin");
  const [code, setCode] = useState<PairingCode>();
  const [now, setNow] = useState(Date.now);
  const title = translate("remote.serverPairing.title");
  const creation = useAction<PairingCode>({ title });
  const signOut = useNamedAction<string>({ title });
  const list = useApiResource<unknown>("/api/auth/sessions");

  useEffect(() => {
    if (!code) return undefined;
    const timer = setInterval(() => setNow(Date.now()), CLOCK_MS);
    return () => clearInterval(timer);
  }, [code]);

  function createCode() {
    signOut.clearError();
    return creation.run(
      () => createPairingCode(scope),
      (created) => {
        setCode(created);
        setNow(Date.now());
      },
    );
  }
  function endSession({ id }: ServerSession) {
    creation.clearError();
    return signOut.run(id, async () => {
      await endServerSession(id);
      await list.reload();
    });
  }

  const error = creation.error || signOut.error;
  return (
    <div className="grid gap-4">
      <div className="flex flex-wrap items-center gap-x-5 gap-y-3">
        {SCOPES.map((value) => (
          <label key={value} className="flex min-h-control items-center gap-2">
            <input
              type="radio"
              name="server-pairing-scope"
              className="size-4 accent-accent"
              checked={scope === value}
              onChange={() => setScope(value)}
            />
            {translate(`remote.serverPairing.scope.${value}`)}
          </label>
        ))}
        <Button variant="accent" size="large" className="sm:ml-auto" busy={creation.isRunning} onClick={createCode}>
          {translate(creation.isRunning ? "remote.serverPairing.creating" : "remote.serverPairing.create")}
        </Button>
      </div>
      {code && <CodeBox key={code.code} code={code} now={now} />}
      <div>
        <h4 className="font-medium">{translate("remote.serverPairing.devices")}</h4>
        <LoadedView
          of={{ ...list, loaded: mapLoaded(list.loaded, readServerSessions) }}
          loading={translate("remote.serverPairing.devices")}
        >
          {({ sessions, current }) =>
            sessions.length === 0 ? (
              <p className="mt-0.5 text-ink-secondary text-sm">{translate("remote.serverPairing.noDevices")}</p>
            ) : (
              <ul className="mt-1">
                {sessions.map((session) => (
                  <li key={session.id} className="flex min-h-11 items-center gap-3 border-t py-2 first:border-t-0">
                    <span className="wrap-anywhere min-w-0 flex-1">
                      {session.label}
                      <span className="text-ink-secondary"> · {describeSession(session, current, now)}</span>
                    </span>
                    {session.id !== current && (
                      <Button
                        busy={signOut.running === session.id}
                        disabled={signOut.running !== undefined && signOut.running !== session.id}
                        onClick={() => endSession(session)}
                      >
                        {translate("remote.serverPairing.signOut")}
                      </Button>
                    )}
                  </li>
                ))}
              </ul>
            )
          }
        </LoadedView>
      </div>
      <ErrorLine text={error && translate("remote.serverPairing.error", { error })} />
    </div>
  );
}

function describeSession(
  { id, email, scopes, lastSeenAt }: ServerSession,
  current: string | undefined,
  now: number,
): string {
  const scope = scopes.includes("admin") ? "admin" : "client";
  return [
    email,
    translate(`remote.serverPairing.scope.${scope}`),
    translate("remote.serverPairing.seen", { when: sessionSeenText(lastSeenAt, now) }),
    id === current && translate("remote.serverPairing.thisBrowser"),
  ]
    .filter(Boolean)
    .join(" · ");
}

/** Use the code as the React key, because the state holds whether its link was copied. */
function CodeBox({ code, now }: { readonly code: PairingCode; readonly now: number }) {
  const [isCopied, setCopied] = useState(false);
  if (code.expiresAt <= now) return <p role="status">{translate("remote.serverPairing.expired")}</p>;
  const { url } = code;
  return (
    <div className="flex flex-wrap items-start gap-5">
      {url && <QrCode value={url} label={translate("phone.code.qrAria")} size={160} />}
      <div className="grid min-w-56 flex-1 gap-2">
        <div className="select-all font-mono text-[18px] tracking-[0.14em]">{code.code}</div>
        <p className="text-ink-secondary">
          {translate("remote.serverPairing.expires", { minutes: minutesLeft(code.expiresAt, now) })}
        </p>
        {url ? (
          <>
            <p className="fact select-all break-all">{url}</p>
            <Button className="justify-self-start" onClick={async () => setCopied(await copyText(url))}>
              {translate(isCopied ? "remote.serverPairing.copied" : "remote.serverPairing.copyLink")}
            </Button>
          </>
        ) : (
          <p>{code.hint || translate("remote.serverPairing.noLink")}</p>
        )}
      </div>
    </div>
  );
}
