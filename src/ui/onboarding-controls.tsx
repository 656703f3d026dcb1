import "./onboarding-controls.css";
import type { CSSProperties } from "react";
import { Button, type ButtonProps } from "./button";
import { classNames } from "./class-names";

/**
 * The place in a container with the class `stagger`. Its children with the class `animate-rise` enter one after another
 * in this order.
 */
export function staggerStyle(index: number): CSSProperties {
  return { "--i": index } as CSSProperties;
}

/** The step's main action. The welcome flow focuses it on a step without a field. */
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

/** A quiet alternative below the main action. */
export function OnboardingSecondaryButton({ className, ...buttonProps }: ButtonProps) {
  return <Button variant="plain" className={classNames("mx-auto text-sm", className)} {...buttonProps} />;
}
