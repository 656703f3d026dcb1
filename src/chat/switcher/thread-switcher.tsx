import { MessagesSquare } from "lucide-react";
import { Suspense } from "react";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { Button, Tooltip, usePopover } from "@/ui";
import type { ThreadSwitcherProps } from "./switcher-props";
import { tokenUsage } from "./token-usage";

const SwitcherPopover = lazy(() =>
  import("./switcher-popover").then(({ SwitcherPopover }) => ({ default: SwitcherPopover })),
);

/**
 * The "All threads" button and its popover. Do not key it by thread: the popover stays open when the user switches
 * threads.
 */
export function ThreadSwitcher(props: ThreadSwitcherProps) {
  const { threadId, tasks } = props;
  const { isOpen, trigger, popover } = usePopover("dialog");
  const usage = tokenUsage(tasks.find((task) => task.threadId === threadId)?.usage);
  const label = translate("task.switch");
  const hint = usage ? translate("task.switchWithUsage", usage) : label;
  return (
    <>
      <Tooltip text={hint}>
        <Button variant="plain" icon={<MessagesSquare className="@3xl:hidden" />} aria-description={hint} {...trigger}>
          <span className="@max-3xl:sr-only">{label}</span> <span className="fact">{tasks.length}</span>
        </Button>
      </Tooltip>
      {isOpen && (
        <Suspense>
          <SwitcherPopover popover={popover} {...props} />
        </Suspense>
      )}
    </>
  );
}
