import type { LucideIcon } from "lucide-react";
import { SegmentedControl } from "@/ui";

interface IconChoiceProps<Value extends string> {
  /** The accessible name of the group. */
  readonly label: string;
  readonly choices: readonly (readonly [value: Value, title: string, icon: LucideIcon])[];
  readonly value: Value;
  readonly onChange: (value: Value) => void;
}

export function IconChoice<Value extends string>({ choices, ...controlProps }: IconChoiceProps<Value>) {
  const options = choices.map(([value, title, Icon]) => ({ value, title, label: <Icon className="size-3.5" /> }));
  return <SegmentedControl variant="dense" options={options} {...controlProps} />;
}
