import { useState } from "react";
import { SelectField } from "@/ui";
import type { Pace, ScriptedCalls } from "./scripted-calls";

const PACES: readonly Pace[] = ["prompt", "slow", "out of order"];

interface CallControlsProps {
  readonly calls: ScriptedCalls;
  /** The error messages that can be selected for the next change. */
  readonly failures: readonly string[];
}

/** Toolbar controls that delay the shell's responses or make them fail. */
export function CallControls({ calls, failures }: CallControlsProps) {
  const [pace, setPace] = useState(calls.pace);
  const [failure, setFailure] = useState("");
  return (
    <>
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
        {failures.map((message) => (
          <option key={message}>{message}</option>
        ))}
      </SelectField>
    </>
  );
}
