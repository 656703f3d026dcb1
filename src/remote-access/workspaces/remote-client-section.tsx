import type { RemoteClientState } from "@shared/bridge/remote-access";
import { type FormEvent, useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { withAsciiDigits } from "@/lib/language/ascii-digits";
import { translate } from "@/lib/language/translate";
import { useShellState } from "@/lib/loading/use-shell-state";
import type { Action } from "@/lib/local-api/use-action";
import { Banner, Button, CopyCommandRow, ErrorLine, Field, SegmentedControl, SettingsCard, TextField } from "@/ui";
import { remoteClientBridge, savedWorkspacesBridge } from "../bridges";
import { TAILNET_SUFFIX } from "../pairing/endpoints";
import { addWorkspace } from "./add-workspace";
import { isHostedPairingLink } from "./hosted-pairing-link";
import { useBridgeAction } from "./use-bridge-action";

/** What to connect to: a server that runs without the desktop app, or the desktop app of another computer. */
type ConnectionType = "server" | "companion";

const CONNECTION_TYPES: readonly ConnectionType[] = ["server", "companion"];

const readState = async () => remoteClientBridge()?.state();

/** Turns this app into a client of another computer, and back. */
export function RemoteClientSection() {
  const { state = { active: isRemoteClient() }, reload } = useShellState(readState);
  const action = useBridgeAction();
  const isSupported = remoteClientBridge() !== null || savedWorkspacesBridge() !== null;
  return (
    <SettingsCard
      title={translate(state.active ? "remote.client.active" : "remote.client.idle")}
      subtitle={translate("remote.client.subtitle")}
    >
      {!isSupported && <p>{translate("remote.client.zoravarOnly")}</p>}
      {isSupported && state.active && <Connected state={state} action={action} reload={reload} />}
      {isSupported && !state.active && <ConnectForm action={action} reload={reload} />}
    </SettingsCard>
  );
}

interface ConnectionProps {
  readonly action: Action;
  readonly reload: () => Promise<void>;
}

function Connected({ state, action, reload }: ConnectionProps & { readonly state: RemoteClientState }) {
  function disconnect() {
    const bridge = remoteClientBridge();
    if (!bridge) return;
    void action.run(async () => {
      await bridge.disconnect();
      await reload();
    });
  }
  const name = state.serverName || translate("remote.client.fallbackName");
  return (
    <div className="grid gap-3">
      <Banner tone="success">
        <div className="font-medium">{translate("remote.client.connected", { name })}</div>
        {state.endpoint && <div className="fact break-all">{state.endpoint}</div>}
      </Banner>
      <p className="text-ink-secondary">{translate("remote.client.mode")}</p>
      <Button variant="danger" size="large" className="justify-self-start" busy={action.isRunning} onClick={disconnect}>
        {translate("remote.client.disconnect")}
      </Button>
      <ErrorLine text={action.error} />
    </div>
  );
}

function ConnectForm({ action, reload }: ConnectionProps) {
  const client = remoteClientBridge();
  const workspaces = savedWorkspacesBridge();
  const [type, setType] = useState<ConnectionType>(workspaces ? "server" : "companion");
  const [link, setLink] = useState("");
  const [address, setAddress] = useState("");
  const [code, setCode] = useState("");
  const isServer = type === "server";
  const isComplete = isServer ? link.trim() !== "" : address.trim() !== "" && code.length === 6;

  function connect(event: FormEvent) {
    event.preventDefault();
    if (!isComplete) return;
    void action.run(async () => {
      if (isServer) {
        if (!isHostedPairingLink(link)) throw new Error(translate("remote.client.server.invalidLink"));
        await addWorkspace(link.trim());
      } else await client?.pair(address.trim(), code);
      await reload();
    });
  }
  return (
    <form className="grid gap-4" onSubmit={connect}>
      {client && workspaces && (
        <SegmentedControl
          label={translate("remote.client.connectionType")}
          options={CONNECTION_TYPES.map((value) => ({ value, label: translate(`remote.client.${value}.option`) }))}
          value={type}
          onChange={(next) => {
            if (action.isRunning) return;
            action.clearError();
            setType(next);
          }}
        />
      )}
      <p className="text-ink-secondary">{translate(`remote.client.${type}.hint`)}</p>
      {isServer ? (
        <>
          <CopyCommandRow command="npx opennibbbot pair --client" />
          <Field
            label={translate("remote.client.server.pairingLink")}
            help={translate("remote.client.server.domainHint")}
          >
            {(id) => (
              <TextField
                id={id}
                placeholder="https://bots.example.com/pair#code=XXXX-XXXX-XXXX"
                {...VERBATIM}
                value={link}
                onChange={({ target }) => setLink(target.value)}
              />
            )}
          </Field>
        </>
      ) : (
        <div className="grid gap-4 sm:grid-cols-[1fr_auto]">
          <Field label={translate("remote.client.companion.address")}>
            {(id) => (
              <TextField
                id={id}
                placeholder={`https://… or computer.tailnet${TAILNET_SUFFIX}`}
                {...VERBATIM}
                value={address}
                onChange={({ target }) => setAddress(target.value)}
              />
            )}
          </Field>
          <Field label={translate("remote.client.companion.code")}>
            {(id) => (
              <TextField
                id={id}
                className="font-mono tracking-[0.25em]"
                placeholder="000000"
                inputMode="numeric"
                autoComplete="one-time-code"
                value={code}
                onChange={({ target }) => setCode(withAsciiDigits(target.value).replace(/\D/g, "").slice(0, 6))}
              />
            )}
          </Field>
        </div>
      )}
      <ErrorLine text={action.error} />
      <div>
        <Button type="submit" variant="accent" size="large" busy={action.isRunning} disabled={!isComplete}>
          {translate(isServer ? "remote.client.server.connect" : "remote.client.pair")}
        </Button>
        <p className="mt-2 text-ink-secondary text-sm">
          {translate(isServer ? "remote.client.server.switchNote" : "remote.client.restartNote")}
        </p>
      </div>
    </form>
  );
}

/** For fields whose text must stay as typed. */
const VERBATIM = { autoCapitalize: "none", autoCorrect: "off", autoComplete: "off", spellCheck: false } as const;
