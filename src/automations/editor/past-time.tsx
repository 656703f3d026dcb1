import { translate } from "@/lib/language/translate";
import { nextWholeHour } from "@/lib/schedules/dates";
import { shortDateTime } from "@/lib/time/recency";
import { Banner, Button } from "@/ui";

/** Warns that the chosen time has passed, and offers the next whole hour. */
export function PastTime({ onChange }: { readonly onChange: (at: number) => void }) {
  const next = nextWholeHour();
  return (
    <Banner
      tone="warning"
      action={
        <Button onClick={() => onChange(next)}>
          {translate("routines.event.useTime", { time: shortDateTime(next) })}
        </Button>
      }
    >
      {translate("routines.event.past")}
    </Banner>
  );
}
