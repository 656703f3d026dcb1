import type { RoomResponder } from "@shared/rooms/responders";
import { AtSign, Check, ChevronDown, Users } from "lucide-react";
import { type FormEvent, type ReactNode, useId, useRef } from "react";
import { z } from "zod";
import { useKeptEdit, useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { BotAvatar } from "@/mascot";
import { useDispatch, useFocusOnOpen } from "@/store";
import { Button, ErrorLine, PopoverMenu, Spinner, TextArea, usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";

/** The chosen responder; null until the user has chosen one. The lead is kept while another kind is chosen. */
const responderChoice = z
  .object({ kind: z.enum(["member", "everyone", "mentions"]), leadId: z.string().optional() })
  .nullable();

export interface GroupSetupCardProps {
  readonly group: Group;
  readonly members: readonly Bot[];
}

/** Asks for a new group chat's default responder and instructions, before its first message. */
export function GroupSetupCard({ group, members }: GroupSetupCardProps) {
  const { id: groupId, name, defaultResponder, bulletin } = group;
  const dispatch = useDispatch();
  const saving = useAction({ key: `setup of ${groupId}`, title: name });
  const choice = useKeptInput<z.infer<typeof responderChoice>>(`responder of ${groupId}`, null, responderChoice);
  const savedLeadId = defaultResponder.kind === "member" ? defaultResponder.botId : undefined;
  const { kind, leadId } = choice.value ?? { kind: defaultResponder.kind, leadId: savedLeadId };
  const instructions = useKeptEdit(`instructions of ${groupId}`, bulletin);
  const lead = members.find(({ id }) => id === leadId) ?? members[0];
  const titleId = useId();
  const form = useRef<HTMLFormElement>(null);
  useFocusOnOpen(form);

  function submit(body: object) {
    return saving.run(async () => {
      const address = `/api/groups/${encodeURIComponent(groupId)}/setup`;
      const response = await fetchLocalApi<{ group?: Group }>(address, { method: "PATCH", json: body });
      if (response.group) dispatch({ type: "groupPatched", group: response.group });
      instructions.discard();
      choice.discard();
    });
  }
  function save(event: FormEvent) {
    event.preventDefault();
    const chosen: RoomResponder =
      kind !== "member" ? { kind } : lead ? { kind: "member", botId: lead.id } : defaultResponder;
    void submit({ action: "complete", cwd: null, defaultResponder: chosen, bulletin: instructions.value });
  }
  const choiceProps = (value: RoomResponder["kind"]) => ({
    isChosen: kind === value,
    disabled: saving.isRunning,
    onChoose: () => choice.change({ kind: value, leadId }),
  });
  return (
    <div className="flex min-h-0 flex-1 overflow-y-auto px-4 py-6">
      <form
        ref={form}
        tabIndex={-1}
        aria-labelledby={titleId}
        className="m-auto flex w-full max-w-152 flex-col gap-6 outline-none"
        onSubmit={save}
      >
        <header className="flex items-center gap-4">
          <span className="flex flex-none -space-x-2.5">
            {members.slice(0, 3).map((bot) => (
              <BotAvatar key={bot.id} bot={bot} size={40} state={bot.mascotExpression ?? "happy"} calm label="" />
            ))}
          </span>
          <div className="min-w-0">
            <h2 id={titleId} className="wrap-break-word font-semibold text-xl">
              {translate("room.setup.title", { name })}
            </h2>
            <p className="mt-0.5 text-ink-secondary">{translate("room.setup.detail")}</p>
          </div>
        </header>
        <fieldset className="min-w-0">
          <legend className="font-medium">{translate("room.responder.aria")}</legend>
          <p className="text-ink-secondary text-sm">{translate("room.setup.responderDetail")}</p>
          <div
            role="radiogroup"
            aria-label={translate("room.responder.aria")}
            className="mt-2.5 grid gap-2 sm:grid-cols-3"
          >
            <LeadCard
              {...choiceProps("member")}
              members={members}
              lead={lead}
              onLead={(id) => choice.change({ kind: "member", leadId: id })}
            />
            <ChoiceCard
              {...choiceProps("everyone")}
              icon={<Users />}
              title={translate("room.responder.everyoneOption")}
              detail={translate("room.setup.allMembers")}
            />
            <ChoiceCard
              {...choiceProps("mentions")}
              icon={<AtSign />}
              title={translate("room.responder.mentionsOption")}
              detail={translate("room.setup.onlyMentioned")}
            />
          </div>
        </fieldset>
        <div>
          <p className="font-medium">{translate("room.setup.instructions")}</p>
          <p className="mb-2.5 text-ink-secondary text-sm">{translate("room.setup.instructionsDetail")}</p>
          <TextArea
            rows={5}
            label={translate("room.setup.instructions")}
            placeholder={translate("room.setup.instructionsPlaceholder")}
            value={instructions.value}
            onChange={({ target }) => instructions.change(target.value)}
          />
          <ErrorLine text={saving.error} />
        </div>
        <footer className="flex flex-wrap justify-end gap-2">
          <Button size="large" disabled={saving.isRunning} onClick={() => void submit({ action: "skip" })}>
            {translate("room.setup.skip")}
          </Button>
          <Button
            type="submit"
            size="large"
            variant="accent"
            disabled={saving.isRunning}
            icon={saving.isRunning && <Spinner />}
          >
            {translate("room.setup.save")}
          </Button>
        </footer>
      </form>
    </div>
  );
}

interface ChoiceProps {
  readonly isChosen: boolean;
  readonly disabled: boolean;
  readonly onChoose: () => void;
}

interface ChoiceCardProps extends ChoiceProps {
  readonly icon: ReactNode;
  readonly title: string;
  readonly detail: string;
  /** Props that connect the card to a popover. */
  readonly trigger?: object;
  readonly trailing?: ReactNode;
}

function ChoiceCard({ isChosen, disabled, onChoose, icon, title, detail, trigger, trailing }: ChoiceCardProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: the whole card is the control
    <button
      type="button"
      role="radio"
      aria-checked={isChosen}
      disabled={disabled}
      className={classNames(
        "flex min-w-0 items-start gap-2.5 rounded-lg px-3 py-2.5 text-start transition-colors disabled:opacity-45",
        isChosen ? "bg-raised inset-ring-2 inset-ring-accent" : "inset-ring inset-ring-hairline hover:bg-raised",
      )}
      onClick={onChoose}
      {...trigger}
    >
      <span className="grid size-5 flex-none place-items-center text-ink-secondary">{icon}</span>
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{title}</span>
        <span className="wrap-anywhere block text-ink-secondary text-sm">{detail}</span>
      </span>
      {trailing}
    </button>
  );
}

interface LeadCardProps extends ChoiceProps {
  readonly members: readonly Bot[];
  readonly lead: Bot | undefined;
  readonly onLead: (botId: string) => void;
}

/** Chooses one member as the lead. Pressing the card also opens the list from which the user picks the member. */
function LeadCard({ members, lead, onLead, ...choice }: LeadCardProps) {
  const { trigger, popover, close } = usePopover();
  const { "aria-expanded": _, ...opener } = trigger; // a radio button does not support aria-expanded
  return (
    <>
      <ChoiceCard
        {...choice}
        icon={
          lead ? (
            <BotAvatar bot={lead} size={20} state={lead.mascotExpression ?? "happy"} animated={false} label="" />
          ) : (
            <Users />
          )
        }
        title={translate("room.behavior.lead")}
        detail={lead?.name ?? translate("room.behavior.chooseTeammate")}
        trigger={{
          ...opener,
          onClick() {
            choice.onChoose();
            trigger.onClick();
          },
        }}
        trailing={<ChevronDown className="mt-1 size-3 flex-none text-ink-secondary" />}
      />
      <PopoverMenu label={translate("room.behavior.chooseLead")} width={256} {...popover}>
        <div className="px-2 pt-1 pb-1.5">
          <p className="font-medium">{translate("room.behavior.chooseLead")}</p>
          <p className="text-ink-secondary text-sm">{translate("room.behavior.chooseLeadDetail")}</p>
        </div>
        {members.map((bot) => (
          <LeadItem
            key={bot.id}
            bot={bot}
            isChosen={bot.id === lead?.id}
            onClick={() => {
              close();
              onLead(bot.id);
            }}
          />
        ))}
      </PopoverMenu>
    </>
  );
}

interface LeadItemProps {
  readonly bot: Bot;
  readonly isChosen: boolean;
  readonly onClick: () => void;
}

function LeadItem({ bot, isChosen, onClick }: LeadItemProps) {
  return (
    <button
      type="button"
      role="menuitemradio"
      aria-checked={isChosen}
      className="-outline-offset-2 flex min-h-9 w-full items-center gap-2.5 rounded-sm px-2 py-1 text-start hover:bg-raised focus-visible:bg-raised"
      onClick={onClick}
    >
      <BotAvatar bot={bot} size={24} state={bot.mascotExpression ?? "happy"} animated={false} label="" />
      <span className="min-w-0 flex-1">
        <span className="block truncate">{bot.name}</span>
        {bot.title && <span className="block truncate text-ink-secondary text-sm">{bot.title}</span>}
      </span>
      {isChosen && <Check className="size-3.5 flex-none" />}
    </button>
  );
}
