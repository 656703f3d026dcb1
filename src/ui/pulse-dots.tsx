import { classNames } from "./class-names";

export function PulseDots({ size = 4, className }: { readonly size?: number; readonly className?: string }) {
  return (
    <span aria-hidden="true" className={classNames("inline-flex flex-none gap-0.75", className)}>
      {[0, 200, 400].map((delay) => (
        <i
          key={delay}
          className="animate-breathe rounded-full bg-current"
          style={{ width: size, height: size, animationDelay: `${delay}ms` }}
        />
      ))}
    </span>
  );
}
