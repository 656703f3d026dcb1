import { ChevronDown } from "lucide-react";
import type { ComponentProps, KeyboardEvent, ReactNode } from "react";

const BUTTON_LOOKS = {
  plain: "text-ink-secondary enabled:hover:bg-raised enabled:hover:text-ink",
  raised: "bg-raised enabled:hover:bg-raised-hover",
  accent: "bg-accent text-accent-ink enabled:hover:brightness-108",
  danger: "bg-danger text-danger-ink enabled:hover:brightness-108",
};

interface ButtonProps extends ComponentProps<"button"> {
  readonly look?: keyof typeof BUTTON_LOOKS;
}

export function Button({ look = "raised", className = "px-2.5", ...props }: ButtonProps) {
  const shape = "inline-flex h-control flex-none items-center justify-center gap-1.5 rounded-md font-medium";
  return (
    <button
      type="button"
      className={`${shape} transition-colors disabled:opacity-45 ${BUTTON_LOOKS[look]} ${className}`}
      {...props}
    />
  );
}

export function IconButton({ label, className = "", ...props }: ButtonProps & { readonly label: string }) {
  return <Button look="plain" aria-label={label} title={label} className={`w-control ${className}`} {...props} />;
}

interface TextAreaProps extends ComponentProps<"textarea"> {
  readonly onEnter: () => void;
}

/** A text field that grows with its text. Enter calls `onEnter`, and Shift+Enter adds a line. */
export function TextArea({ onEnter, className = "", ...props }: TextAreaProps) {
  function handleKey(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    onEnter();
  }
  return (
    <textarea
      onKeyDown={handleKey}
      className={`field-sizing-content max-h-60 resize-none placeholder:text-ink-secondary ${className}`}
      {...props}
    />
  );
}

interface SwitchProps {
  readonly label: string;
  /** Whether the switch is on; undefined while the state is unknown. */
  readonly isOn: boolean | undefined;
  readonly isBusy?: boolean;
  readonly onChange: (isOn: boolean) => void;
}

export function Switch({ label, isOn, isBusy = false, onChange }: SwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-label={label}
      aria-checked={isOn === true}
      disabled={isOn === undefined}
      aria-disabled={isBusy} // `disabled` would remove the focus from the switch.
      onClick={() => isBusy || onChange(!isOn)}
      className="group relative h-4.5 w-8 flex-none rounded-full bg-control p-0.5 transition-colors before:absolute before:-inset-x-1.5 before:-inset-y-3.5 disabled:opacity-45 aria-disabled:opacity-45 aria-checked:bg-accent"
    >
      <span className="block size-3.5 rounded-full bg-card transition-[translate,background-color] duration-fold group-aria-checked:translate-x-3.5 group-aria-checked:bg-accent-ink" />
    </button>
  );
}

interface SelectProps {
  readonly label: string;
  readonly value: string | undefined;
  readonly options: readonly { readonly id: string; readonly label: string }[];
  readonly placeholder?: string;
  readonly onChange: (id: string) => void;
}

export function Select({ label, value = "", options, placeholder, onChange }: SelectProps) {
  return (
    <span className="relative flex min-w-0 items-center text-ink-secondary hover:text-ink">
      <select
        aria-label={label}
        title={label}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        className="field-sizing-content h-control min-w-0 appearance-none truncate rounded-md pr-6 pl-1.5 transition-colors hover:bg-raised *:bg-card *:text-ink"
      >
        {placeholder && (
          <option value="" disabled>
            {placeholder}
          </option>
        )}
        {options.map((option) => (
          <option key={option.id} value={option.id}>
            {option.label}
          </option>
        ))}
      </select>
      <ChevronDown className="pointer-events-none absolute right-1.5 size-3" />
    </span>
  );
}

export function Banner({
  tone,
  children,
  action,
}: {
  tone: "danger" | "warning";
  children: ReactNode;
  action?: ReactNode;
}) {
  const tint = tone === "danger" ? "bg-danger-tint" : "bg-warning-tint";
  return (
    <div role="alert" className={`flex min-h-9 flex-none items-center gap-3 px-4 py-1 ${tint}`}>
      <span className="min-w-0 flex-1 wrap-anywhere">{children}</span>
      {action}
    </div>
  );
}
