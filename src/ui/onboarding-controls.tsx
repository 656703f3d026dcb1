import "./onboarding-controls.css";
import type { CSSProperties } from "react";
import { Button, type ButtonProps } from "./button";
import { classNames } from "./class-names";

/**
 * The animation order of an element with the class `animate-rise`. The children of a container with the class `stagger`
 * enter one after another by this index.
 */
export function staggerStyle(index: number): CSSProperties {
  return { "--i": index } as CSSProperties;
}

/** The main action of an onboarding step. The welcome flow focuses it on a step without a text field. */
export function OnboardingPrimaryButton({ className, ...buttonProps }: ButtonProps) {
  return (
    <Button
      variant="accent"
      size="large"
      data-primary=""
      className={classNames(
        "min-h-10! phone:min-h-button! w-full text-lg transition-transform enabled:active:scale-98",
        className,
      )}
      {...buttonProps}
    />
  );
}

/** A less prominent alternative below the main action of an onboarding step. */
export function OnboardingSecondaryButton({ className, ...buttonProps }: ButtonProps) {
  return <Button variant="plain" className={classNames("mx-auto text-sm", className)} {...buttonProps} />;
}
