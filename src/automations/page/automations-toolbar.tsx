import { CalendarDays, ChevronLeft, ChevronRight, CircleAlert, CirclePause, Plus } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { addDays, startOfDay } from "@/lib/schedules/dates";
import {
  Badge,
  Button,
  Chip,
  IconButton,
  MenuItem,
  PopoverMenu,
  SegmentedControl,
  SelectField,
  Spinner,
  usePopover,
} from "@/ui";
import type { DayCount } from "../calendar/geometry";
import { rangeLabel } from "../calendar/range-label";
import type { RoutineCounts } from "./routine-counts";

export const ALL_BOTS = "all";

/** The selected section, dates and filters of the automations page. */
export interface PageView {
  readonly section: "calendar" | "logs";
  /** Applies to the calendar section only. */
  readonly view: "calendar" | "list";
  readonly days: DayCount;
  /** Midnight of the chosen day. */
  readonly anchor: number;
  /** The selected bot's id, or `ALL_BOTS`. */
  readonly botFilter: string;
  /** The id of the only routine that the run logs show. */
  readonly routineFilter?: string;
}

export interface AutomationsToolbarProps extends PageView {
  /** Midnight of the first shown day. */
  readonly rangeStart: number;
  readonly counts: RoutineCounts;
  readonly bots: readonly Bot[];
  readonly onChange: (patch: Partial<PageView>) => void;
  readonly onShowFailed: () => void;
  readonly onShowPaused: () => void;
}

export function AutomationsToolbar(props: AutomationsToolbarProps) {
  const { section, view, counts, botFilter, bots, onChange } = props;
  const isCalendar = section === "calendar" && view === "calendar";
  return (
    <>
      <SegmentedControl
        label={translate("routines.type")}
        role="tablist"
        value={section}
        onChange={(chosen) => onChange({ section: chosen, ...(chosen === "logs" && { routineFilter: undefined }) })}
        options={[
          { value: "calendar", label: translate("routines.scheduled") },
          {
            value: "logs",
            label: (
              <span className="flex items-center gap-1.5">
                {translate("routines.logs")}
                {counts.failed > 0 && <Badge tone="danger">{counts.failed}</Badge>}
              </span>
            ),
          },
        ]}
      />
      {section === "calendar" && (
        <SegmentedControl
          label={translate("routines.view")}
          value={view}
          onChange={(chosen) => onChange({ view: chosen })}
          options={[
            { value: "list", label: translate("routines.view.list") },
            { value: "calendar", label: translate("routines.view.calendar") },
          ]}
        />
      )}
      {isCalendar && <DateControls {...props} />}
      <div className="ml-auto flex flex-wrap items-center gap-2">
        <CountChips {...props} />
        <SelectField
          label={translate("routines.filterBot")}
          className="max-w-40"
          value={botFilter}
          onChange={({ target }) => onChange({ botFilter: target.value, routineFilter: undefined })}
        >
          <option value={ALL_BOTS}>{translate("usage.allBots")}</option>
          {bots.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </SelectField>
        {isCalendar && <RangeSelect {...props} />}
      </div>
    </>
  );
}

function DateControls({ anchor, days, rangeStart, onChange }: AutomationsToolbarProps) {
  return (
    <div className="flex items-center gap-1 phone:order-last">
      <IconButton
        icon={<ChevronLeft />}
        label={translate("routines.previousDates")}
        onClick={() => onChange({ anchor: addDays(anchor, -days) })}
      />
      <Button onClick={() => onChange({ anchor: startOfDay(Date.now()) })}>{translate("chat.day.today")}</Button>
      <IconButton
        icon={<ChevronRight />}
        label={translate("routines.nextDates")}
        onClick={() => onChange({ anchor: addDays(anchor, days) })}
      />
      <p aria-live="polite" className="ml-1.5 whitespace-nowrap font-semibold text-lg">
        {rangeLabel(rangeStart, days)}
      </p>
    </div>
  );
}

function RangeSelect({ anchor, days, onChange }: AutomationsToolbarProps) {
  return (
    <SelectField
      label={translate("routines.range")}
      value={days}
      onChange={({ target }) => onChange({ days: Number(target.value) as DayCount, anchor: startOfDay(anchor) })}
    >
      <option value={1}>{translate("routines.range.day")}</option>
      <option value={3}>{translate("routines.range.threeDays")}</option>
      <option value={7}>{translate("routines.range.week")}</option>
    </SelectField>
  );
}

/** The numbers of active, failed and paused routines of all bots, regardless of the page's filter. */
function CountChips({ counts: { active, failed, paused }, onShowFailed, onShowPaused }: AutomationsToolbarProps) {
  return (
    <div className="hidden items-center gap-1 sm:flex">
      {active > 0 && (
        <Chip icon={<Spinner className="size-3.5" />}>{translate("routines.activeCount", { count: active })}</Chip>
      )}
      {failed > 0 && (
        <Chip
          icon={<CircleAlert className="size-3.5 text-danger" />}
          title={translate("routines.openFailed")}
          onClick={onShowFailed}
        >
          <span className="sr-only">{translate("routines.openFailed")}</span>
          {failed}
        </Chip>
      )}
      {paused > 0 && (
        <Chip
          icon={<CirclePause className="size-3.5" />}
          title={translate("routines.viewPaused")}
          onClick={onShowPaused}
        >
          <span className="sr-only">{translate("routines.viewPaused")}</span>
          {paused}
        </Chip>
      )}
    </div>
  );
}

export function NewAutomationMenu({ onCreate }: { readonly onCreate: () => void }) {
  const menu = usePopover();
  return (
    <>
      <Button variant="accent" size="large" icon={<Plus />} title={translate("routines.create")} {...menu.trigger}>
        {translate("sidebar.new")}
      </Button>
      <PopoverMenu label={translate("routines.new")} align="end" width={260} {...menu.popover}>
        <MenuItem
          icon={<CalendarDays />}
          title={translate("routines.newTask")}
          detail={translate("routines.newTaskHint")}
          wrap
          onClick={() => {
            menu.close();
            onCreate();
          }}
        />
      </PopoverMenu>
    </>
  );
}
