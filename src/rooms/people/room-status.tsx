import { translate } from "@/lib/language/translate";
import { classNames } from "@/ui/class-names";

/** Returns the label for the state of the computer on which a bot's session runs. */
export function roomStatusLabel(status: string | undefined): string {
  return translate(`rooms.status.${computerState(status)}`);
}

export function RoomStatusDot({ status }: { readonly status: string | undefined }) {
  const label = roomStatusLabel(status);
  return (
    <i
      role="img"
      aria-label={label}
      title={label}
      className={classNames("inline-block size-1.5 flex-none rounded-full", COLOURS[computerState(status)])}
    />
  );
}

const COLOURS = { running: "bg-ready", failed: "bg-failed", starting: "bg-control", stopped: "bg-control" } as const;

function computerState(status: string | undefined): keyof typeof COLOURS {
  if (status === "running" || status === "failed") return status;
  return ["queued", "branching", "provisioning"].includes(status ?? "") ? "starting" : "stopped";
}
