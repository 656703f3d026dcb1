import type { Bot } from "@/lib/records/bot";
import { Button } from "./button";

export type CloudBackend = NonNullable<Bot["cloudBackend"]>;

const DESCRIPTIONS = {
  compact: { box: "A hosted computer managed by Box.", vps: "Your own server, connected over SSH." },
  full: {
    box: "Box is the default hosted computer. Choose Self-hosted VPS to use your SSH-configured Linux Docker host.",
    vps: "Auto reuses a running VPS by default. Enable Start VPS automatically to let Auto create or wake its managed container, or choose Cloud to do it explicitly. Open the live desktop securely from the computer panel.",
  },
};

export interface CloudBackendChooserProps {
  readonly value: CloudBackend;
  readonly compact?: boolean;
  readonly vpsSupported: boolean;
  /** Called on every click, also for the backend that is already selected. */
  readonly onChange: (backend: CloudBackend) => void;
}

/** Lets the user choose between a hosted computer and their own server. */
export function CloudBackendChooser({ value, compact = false, vpsSupported, onChange }: CloudBackendChooserProps) {
  const title = compact ? "Cloud provider" : "Cloud backend";
  const segment = (backend: CloudBackend) =>
    ({
      variant: value === backend ? "raised" : "plain",
      "aria-pressed": value === backend,
      onClick: () => onChange(backend),
    }) as const;
  return (
    <section aria-label={title} className="rounded-lg bg-inset p-3">
      <p className="font-medium">{title}</p>
      <p className="text-ink-secondary text-sm">{DESCRIPTIONS[compact ? "compact" : "full"][value]}</p>
      {/* The selected button needs a stronger colour on the inset background. */}
      <div className="mt-2 grid grid-cols-2 gap-1 [--color-raised:var(--color-raised-hover)]">
        <Button {...segment("box")}>Box</Button>
        <Button
          {...segment("vps")}
          disabled={!vpsSupported}
          title={vpsSupported ? undefined : "Self-hosted VPS requires Claude or an ACP engine"}
        >
          Self-hosted VPS
        </Button>
      </div>
    </section>
  );
}
