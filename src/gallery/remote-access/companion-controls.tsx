import { useState } from "react";
import { useObservable } from "@/lib/observable/observable";
import { KNOWN_PAIRING_MESSAGES } from "@/remote-access/pairing/error-text";
import { Button, SelectField } from "@/ui";
import type { Pace } from "./scripted-calls";
import type { ScriptedShell } from "./scripted-shell";

const PACES: readonly Pace[] = ["prompt", "slow", "out of order"];

/** Plays the other device, the network, the account's e-mail and a troubled shell. */
export function CompanionControls({ shell }: { readonly shell: ScriptedShell }) {
  const { companion, calls } = shell;
  const { mailedCode, hasSecureAddress, hasTailscale } = useObservable(companion.world);
  const [pace, setPace] = useState(calls.pace);
  const [failure, setFailure] = useState("");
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
      <SelectField
        label="Pace of the answers"
        value={pace}
        onChange={({ target }) => {
          calls.pace = target.value as Pace;
          setPace(calls.pace);
        }}
      >
        {PACES.map((name) => (
          <option key={name} value={name}>
            Answers: {name}
          </option>
        ))}
      </SelectField>
      <SelectField
        label="Failure of the next change"
        className="max-w-60"
        value={failure}
        onChange={({ target }) => {
          calls.nextFailure = target.value || undefined;
          setFailure(target.value);
        }}
      >
        <option value="">Next change works</option>
        {[...KNOWN_PAIRING_MESSAGES, "Something technical"].map((message) => (
          <option key={message}>{message}</option>
        ))}
      </SelectField>
    </>
  );
}
