import { type ComponentProps, type ReactNode, useId } from "react";
import { classNames } from "./class-names";
import { Plate } from "./plate";
import type { Tone } from "./tone";

const SURFACE = "min-w-0 rounded-lg border bg-card";

export interface CardProps {
  readonly icon?: ReactNode;
  /** A bot's face, 28 px, in place of the icon. */
  readonly face?: ReactNode;
  readonly title: string;
  /** Colours the icon's plate. */
  readonly tone?: Tone;
  /** One line below the title. */
  readonly hint?: string;
  /** A control at the right of the title, or below it if there is no room. */
  readonly action?: ReactNode;
  readonly className?: string;
  readonly children?: ReactNode;
}

/** A titled part of a page. */
export function Card({ icon, face, title, tone, hint, action, className, children }: CardProps) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className={classNames(SURFACE, "flex flex-col p-4", className)}>
      <div className="flex min-h-control flex-wrap items-center gap-x-4 gap-y-2.5">
        <div className={classNames("flex min-w-0 flex-1 basis-40 gap-2.5", !hint && "items-center")}>
          {face ?? (
            <Plate size="medium" tone={tone}>
              {icon}
            </Plate>
          )}
          <div className="min-w-0">
            <h2 id={titleId} className="font-semibold text-lg">
              {title}
            </h2>
            {hint && <p className="text-ink-secondary">{hint}</p>}
          </div>
        </div>
        {action}
      </div>
      {children && <div className={hint ? "mt-3" : "mt-2"}>{children}</div>}
    </section>
  );
}

/** A list whose rows share one card and are separated by hairlines. */
export function CardList({ className, ...listProps }: ComponentProps<"ul">) {
  return <ul className={classNames(SURFACE, "divide-y", className)} {...listProps} />;
}

/** A list of `CardItem`s, side by side where there is room. */
export function CardGrid({ className, ...listProps }: ComponentProps<"ul">) {
  return <ul className={classNames("grid gap-3 sm:grid-cols-2 lg:grid-cols-3", className)} {...listProps} />;
}

/** One card in a `CardGrid`. */
export function CardItem({ className, ...itemProps }: ComponentProps<"li">) {
  return <li className={classNames(SURFACE, "flex flex-col", className)} {...itemProps} />;
}
