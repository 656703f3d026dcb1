import { Check } from "lucide-react";
import { useEffect, useId, useRef, useState } from "react";
import type { PhoneConnection } from "../../desktop/phone-access/phone-access-state";
import { pairingLink, renewPairingCode, turnPhoneAccess } from "../state/phone-access";
import { runAction, usePageState } from "../state/store";
import { Button, Switch } from "../ui/controls";
import { SettingRow } from "../ui/layout";

const COPIED_MS = 1500;

const CONNECTIONS: Readonly<Record<PhoneConnection, { readonly title: string; readonly reason: string }>> = {
  connecting: { title: "Connecting…", reason: "Your phone can reach this computer in a moment." },
  connected: {
    title: "Ready for your phone",
    reason: "Scan the code with it, or paste the link there. A new code unpairs it.",
  },
  offline: { title: "Not connected", reason: "Orvane is unreachable right now. Trying again by itself." },
  rejected: { title: "Disconnected", reason: "Orvane no longer knows this computer. Turn phone access off and on." },
  replaced: { title: "Disconnected", reason: "Another window took over. Turn phone access off and on." },
};

export function PhoneAccessRows() {
  const { phoneAccess } = usePageState();
  const [isBusy, setBusy] = useState(false);
  const [isCopied, setCopied] = useState(false);
  const [shownLink, setShownLink] = useState<string>();
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);

  async function run(action: () => Promise<unknown>) {
    setBusy(true);
    await runAction(action, "phone access");
    setBusy(false);
  }
  async function copyPairingLink() {
    await navigator.clipboard.writeText(await pairingLink());
    setCopied(true);
  }
  async function showCode() {
    setShownLink(await pairingLink());
  }
  async function renewCode() {
    await renewPairingCode();
    await showCode();
  }
  return (
    <>
      <SettingRow
        title="Phone access"
        reason="Follow and steer chats from your phone. Share each one with Remote Control, in its details."
      >
        <Switch
          label="Phone access"
          isOn={phoneAccess?.isOn}
          isBusy={isBusy}
          onChange={(isOn) => run(() => turnPhoneAccess(isOn))}
        />
      </SettingRow>
      {phoneAccess?.isOn && (
        <SettingRow {...CONNECTIONS[phoneAccess.connection]}>
          <div className="flex flex-wrap gap-2">
            <Button disabled={isBusy} onClick={() => run(showCode)}>
              Show code
            </Button>
            <Button disabled={isBusy} onClick={() => run(copyPairingLink)}>
              {isCopied ? (
                <>
                  <Check /> Copied
                </>
              ) : (
                "Copy link"
              )}
            </Button>
            <Button disabled={isBusy} onClick={() => run(renewCode)}>
              New code
            </Button>
          </div>
        </SettingRow>
      )}
      {shownLink && <CodeDialog link={shownLink} onClose={() => setShownLink(undefined)} />}
    </>
  );
}

function CodeDialog({ link, onClose }: { readonly link: string; readonly onClose: () => void }) {
  const dialog = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  const [code, setCode] = useState<string>();
  useEffect(() => dialog.current?.showModal(), []);
  useEffect(() => {
    runAction(async () => {
      const { renderSVG } = await import("uqr");
      setCode(renderSVG(link, { border: 0 }));
    }, "phone access");
  }, [link]);
  return (
    <dialog
      ref={dialog}
      aria-labelledby={titleId}
      onClose={onClose}
      className="m-auto w-90 rounded-xl bg-card p-6 text-ink shadow-lg backdrop:bg-scrim"
    >
      <h2 id={titleId} className="text-xl font-semibold">
        Pair your phone
      </h2>
      <p className="mt-2 text-ink-secondary">Scan this code with your phone's camera.</p>
      {/* White in every skin and contrast theme, because cameras can only read dark codes on a light background. */}
      <div className="my-5 rounded-lg bg-white p-4 forced-color-adjust-none">
        <img
          alt="Pairing code"
          src={code && `data:image/svg+xml,${encodeURIComponent(code)}`}
          className="aspect-square w-full"
        />
      </div>
      <p className="text-sm text-ink-secondary">
        Treat it like a password: whoever has it can steer the chats that you share.
      </p>
      <div className="mt-5 flex justify-end">
        <Button onClick={() => dialog.current?.close()}>Done</Button>
      </div>
    </dialog>
  );
}
