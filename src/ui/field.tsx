import { type ReactNode, useId } from "react";

export interface FieldProps {
  readonly label: string;
  readonly help?: ReactNode;
  /** Renders the control. Give it the passed id, which the label refers to. */
  readonly children: (id: string) => ReactNode;
}

/** A form control with its label above it. */
export function Field({ label, help, children }: FieldProps) {
  const id = useId();
  return (
    <div className="min-w-0">
      <label htmlFor={id} className="mb-1.5 block font-medium">
        {label}
      </label>
      {children(id)}
      {help && <div className="mt-1.5 text-ink-secondary text-sm">{help}</div>}
    </div>
  );
}
