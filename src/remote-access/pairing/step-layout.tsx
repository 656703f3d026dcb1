import type { ReactNode } from "react";
import { Button, Plate } from "@/ui";
import type { ButtonProps } from "@/ui/button";
import type { Tone } from "@/ui/tone";

export type PairingVariant = "settings" | "onboarding";

interface StepHeaderProps {
  readonly icon: ReactNode;
  readonly tone?: Tone;
  readonly title: string;
  /** Text below the title. */
  readonly children?: ReactNode;
}

export function StepHeader({ icon, tone, title, children }: StepHeaderProps) {
  return (
    <div className="flex items-start gap-3">
      <Plate size="large" tone={tone}>
        {icon}
      </Plate>
      <div className="min-w-0 flex-1">
        <h4 className="font-semibold text-lg leading-tight">{title}</h4>
        <div className="mt-1 max-w-120 text-ink-secondary">{children}</div>
      </div>
    </div>
  );
}

/** The step's main action. */
export function StepButton(props: ButtonProps) {
  return <Button variant="accent" size="large" {...props} />;
}

/** An alternative to the step's main action, and what it requires. */
export function AlternativeRoute({ note, ...buttonProps }: ButtonProps & { readonly note: string }) {
  return (
    <div>
      <Button size="large" {...buttonProps} />
      <p className="mt-1.5 text-ink-secondary text-sm">{note}</p>
    </div>
  );
}
