import { type ReactNode, useId } from "react";
import { TextField } from "@/ui";

export interface SheetTextFieldProps {
  /** The accessible name, if the field is not in a `PhoneField`. */
  readonly label?: string;
  readonly id?: string;
  readonly value: string;
  readonly placeholder?: string;
  readonly onChange: (value: string) => void;
}

/** The text field of a sheet. It takes focus, and its text is large enough that phones do not zoom in on it. */
export function SheetTextField({ value, onChange, ...props }: SheetTextFieldProps) {
  return (
    <TextField
      autoFocus
      autoComplete="off"
      enterKeyHint="done"
      className="w-full text-lg"
      value={value}
      onChange={({ target }) => onChange(target.value)}
      {...props}
    />
  );
}

export interface PhoneFieldProps {
  readonly label: string;
  /** An explanation that only screen readers get, after the label. */
  readonly hint?: string;
  readonly children: ReactNode;
}

/** A labelled group in a sheet. */
export function PhoneField({ label, hint, children }: PhoneFieldProps) {
  const labelId = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be laid out as a column
    <div role="group" aria-labelledby={labelId} className="flex flex-col gap-1.5">
      <span id={labelId} className="font-medium text-ink-secondary text-sm">
        {label}
        {hint && <span className="sr-only">. {hint}</span>}
      </span>
      {children}
    </div>
  );
}
