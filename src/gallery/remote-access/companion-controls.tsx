import { useObservable } from "@/lib/observable/observable";
import { KNOWN_PAIRING_MESSAGES } from "@/remote-access/pairing/error-text";
import { Button } from "@/ui";
import { CallControls } from "./call-controls";
import type { ScriptedShell } from "./scripted-shell";

/** Toolbar controls that simulate the other device, the network, the account's emails, and faults of the shell. */
export function CompanionControls({ shell }: { readonly shell: ScriptedShell }) {
  const { companion, calls } = shell;
  const { mailedCode, hasSecureAddress, hasTailscale } = useObservable(companion.world);
  return (
    <>
      {mailedCode && (
        <output className="text-ink-secondary">
          E-mail: your code is <span className="fact select-all text-ink">{mailedCode}</span>
        </output>
      )}
      <Button onClick={() => companion.pairDevice("Mara’s phone")}>Pair a device</Button>
      <Button onClick={() => companion.expireCode()}>Expire the code</Button>
      <Button onClick={() => companion.replaceCode()}>Replace the code</Button>
      <Button onClick={() => companion.world.change({ hasSecureAddress: !hasSecureAddress })}>
        {hasSecureAddress ? "Drop the secure address" : "Restore the secure address"}
      </Button>
      <Button onClick={() => companion.world.change({ hasTailscale: !hasTailscale })}>
        Turn Tailscale {hasTailscale ? "off" : "on"}
      </Button>
      <CallControls calls={calls} failures={[...KNOWN_PAIRING_MESSAGES, "Something technical"]} />
    </>
  );
}
