import { translate } from "@/lib/language/translate";
import { classNames } from "@/ui/class-names";

const STARTING = ["queued", "branching", "provisioning"];

/** The state of a seat's computer, in words. */
export function roomStatusLabel(status: string | undefined): string {
  if (status === "running") return translate("rooms.status.running");
  if (status === "failed") return translate("rooms.status.failed");
  return translate(status && STARTING.includes(status) ? "rooms.status.starting" : "rooms.status.stopped");
}

export function RoomStatusDot({ status }: { readonly status: string | undefined }) {
  const color = status === "running" ? "bg-success" : status === "failed" ? "bg-danger" : "bg-ink-tertiary";
  return (
    <span
      role="img"
      aria-label={roomStatusLabel(status)}
      className={classNames("inline-block size-2 shrink-0 rounded-full", color)}
    />
  );
}
