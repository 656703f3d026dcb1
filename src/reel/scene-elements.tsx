import { Check, MousePointer2 } from "lucide-react";
import type { CSSProperties, ReactNode } from "react";
import { useMascotLook } from "@/mascot/appearance";
import { Mascot } from "@/mascot/mascot";
import type { MascotState } from "@/mascot/states";
import { Plate, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";

interface PictureProps {
  /** The width of the fixed layout, in pixels. In a narrower container, the picture is scaled down as a whole. */
  readonly minWidth: number;
  readonly className?: string;
  readonly children: ReactNode;
}

/** Renders content whose layout stays the same at every size. Its aspect ratio is 8 to 5. */
export function Picture({ minWidth, className, children }: PictureProps) {
  return (
    <div className={classNames("reel-picture", className)} style={{ "--min-width": `${minWidth}px` } as CSSProperties}>
      <div className="reel-picture-content">{children}</div>
    </div>
  );
}

interface SceneFrameProps extends PictureProps {
  readonly label: string;
  readonly still: boolean;
  readonly vignette?: boolean;
}

/** Renders a scene, which assistive technology presents as one image. */
export function SceneFrame({ label, still, vignette = true, ...picture }: SceneFrameProps) {
  return (
    <div role="img" aria-label={label} data-still={still || undefined} className="relative h-full select-none">
      <div inert className="h-full">
        {vignette && <div className="reel-vignette absolute inset-0" />}
        <Picture {...picture} className="h-full" />
      </div>
    </div>
  );
}

export function MockWindow({ className, children }: { readonly className?: string; readonly children: ReactNode }) {
  return (
    <div className={classNames("reel-rise overflow-hidden rounded-lg border bg-card shadow-md", className)}>
      {children}
    </div>
  );
}

interface SceneMascotProps {
  readonly color?: "green" | "blue" | "orange";
  readonly state: MascotState;
  readonly size: number;
  readonly still: boolean;
}

export function SceneMascot({ color = "green", still, ...mascot }: SceneMascotProps) {
  const look = useMascotLook();
  return <Mascot look={look} color={color} trackPointer={false} animated={!still} {...mascot} />;
}

/** A mascot in front of an accent-coloured glow, which is visible while `active`. */
export function GlowingMascot({ active, ...mascot }: SceneMascotProps & { readonly active: boolean }) {
  return (
    <span className="relative flex w-fit">
      <span
        className={classNames(
          "reel-glow absolute -inset-5 transition-opacity duration-500",
          active ? "opacity-100" : "opacity-0",
        )}
      />
      <span className="relative">
        <SceneMascot {...mascot} />
      </span>
    </span>
  );
}

export function UserBubble({ children }: { readonly children: ReactNode }) {
  return <div className="reel-rise w-fit rounded-xl bg-bubble-user px-3 py-2 text-bubble-user-ink">{children}</div>;
}

export function ThinkingDots() {
  return (
    <span className="reel-rise flex w-fit gap-1 rounded-xl border bg-card px-3 py-2.5 text-ink-tertiary">
      {[0, 0.15, 0.3].map((delay) => (
        <i key={delay} className="reel-bob size-1.5 rounded-full bg-current" style={{ animationDelay: `${delay}s` }} />
      ))}
    </span>
  );
}

export function Caret() {
  return <span className="reel-caret ml-px inline-block h-[1em] w-px translate-y-0.5 bg-current" />;
}

export function Pointer({ className, style }: { readonly className?: string; readonly style?: CSSProperties }) {
  return (
    <MousePointer2
      className={classNames("absolute size-5 fill-black text-white drop-shadow-sm", className)}
      style={style}
    />
  );
}

interface ToolRunChipProps {
  readonly name: string;
  readonly running: boolean;
  readonly tone: "accent" | "warning";
}

/** The status of one run of a bot's task. */
export function ToolRunChip({ name, running, tone }: ToolRunChipProps) {
  return (
    <div
      className={classNames(
        "reel-rise flex w-58 items-center gap-2.5 rounded-lg border bg-card p-2 transition duration-500",
        !running && "border-success ring-3 ring-success/12",
      )}
    >
      <Plate size="medium" tone={running ? tone : "success"}>
        {running ? (
          <Spinner className={tone === "warning" ? "text-warning" : undefined} />
        ) : (
          <Check className="reel-spot-in" />
        )}
      </Plate>
      <span className="min-w-0">
        <span className="block truncate font-semibold text-sm">{name}</span>
        <span className={classNames("block text-xs", running ? "text-ink-secondary" : "text-success")}>
          {running ? "Running…" : "Ran · result in chat"}
        </span>
      </span>
    </div>
  );
}
