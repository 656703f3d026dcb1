import type { LucideIcon } from "lucide-react";
import { SegmentedControl } from "@/ui";

interface IconChoiceProps<Value extends string> {
  /** The accessible name of the group. */
  readonly label: string;
  readonly choices: readonly (readonly [value: Value, title: string, icon: LucideIcon])[];
  readonly value: Value;
  /** Whether the value differs between the selected layers, so that no choice is marked. */
  readonly isMixed?: boolean;
  readonly onChange: (value: Value) => void;
}

export function IconChoice<Value extends string>(props: IconChoiceProps<Value>) {
  const { choices, value, isMixed, onChange, label } = props;
  const options = choices.map(([value, title, Icon]) => ({ value, title, label: <Icon className="size-3.5" /> }));
  return (
    <SegmentedControl<Value | "">
      variant="dense"
      label={label}
      options={options}
      value={isMixed ? "" : value}
      onChange={(chosen) => chosen !== "" && onChange(chosen)}
    />
  );
}
