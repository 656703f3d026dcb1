import { isValidRoomSlug, toRoomSlug } from "@shared/rooms/room-slug";
import { type FormEvent, type ReactNode, useEffect, useId, useRef, useState } from "react";
import { z } from "zod";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { normalizingProps } from "@/lib/keyboard/normalize-typed";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { BotChecklist, Button, Dialog, ErrorLine, TextField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { fetchCloudRoomsApi, roomErrorProblem } from "../client/request";
import { cloudRooms } from "../client/store";
import { roomActionOptions } from "../room-list/room-changes";
import { type BotRoomsPanelProps, RoomsBotSelect } from "./bot-select";
import { botsWithRoomsOff, type NamedBot, RoomsOffNotice } from "./rooms-off";

export interface CreateRoomFormProps extends BotRoomsPanelProps {
  readonly onBack: () => void;
}

const createdResponse = z.object({
  room: z.object({ room_id: z.string() }),
  seatProblems: z.array(z.object({ name: z.string(), error: z.string() })).catch([]),
});

type CreatedRoom = z.infer<typeof createdResponse>;

const KINDS = [
  { mode: "group", title: "rooms.groupChat", detail: "rooms.kindGroupDetail" },
  { mode: "room", title: "rooms.kindPlain", detail: "rooms.kindPlainDetail" },
] as const;

const TOPIC_LENGTH = 500;

export function CreateRoomForm(props: CreateRoomFormProps) {
  const { bots, bot, onChooseBot, onOpen, onBack, onClose } = props;
  const formId = useId();
  const [typedName, setTypedName] = useState("");
  const name = toRoomSlug(typedName);
  const topic = useKeptInput("topic of a new room", "", z.string());
  const [mode, setMode] = useState<(typeof KINDS)[number]["mode"]>("group");
  const [memberIds, setMemberIds] = useState<ReadonlySet<string>>(new Set([bot.id]));
  const creating = useAction<CreatedRoom>({
    ...roomActionOptions(name, "rooms.createFailed"),
    doneNotice: ({ seatProblems }) =>
      seatProblems.length > 0 ? { title: `#${name}`, text: problemText(seatProblems), isError: true } : undefined,
  });
  const [lacking, setLacking] = useState<readonly NamedBot[]>();
  /** A room that was created without some of its bots. */
  const incomplete = creating.result?.seatProblems.length ? creating.result : undefined;
  const error = incomplete ? problemText(incomplete.seatProblems) : lacking ? "" : creating.error;
  const isValid = isValidRoomSlug(name);
  const problems = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Scroll to the problems, because they are at the end of a form that is longer than most dialogs.
    if (error || lacking) problems.current?.scrollIntoView({ block: "nearest" });
  }, [error, lacking]);

  function chooseBot(botId: string) {
    setMemberIds(new Set([botId, ...[...memberIds].filter((id) => id !== bot.id)]));
    setLacking(undefined);
    onChooseBot(botId);
  }
  function create() {
    if (!isValid) return;
    setLacking(undefined);
    const body = { name, topic: topic.value.trim() || null, botIds: [...memberIds], mode };
    const requestRoom = async (attemptId: string) => {
      const request = { method: "POST", body, attemptId } as const;
      const response = await fetchCloudRoomsApi(`/${encodeURIComponent(bot.id)}`, request).catch((failure) => {
        setLacking(botsWithRoomsOff(failure, [bot]));
        const isUnavailable = roomErrorProblem(failure) === "unavailable";
        throw isUnavailable ? new Error(translate("rooms.unavailable")) : failure;
      });
      // The user may have closed the form and begun another room meanwhile.
      topic.change((typed) => (typed === topic.value ? undefined : typed));
      await cloudRooms.reload();
      return createdResponse.parse(response);
    };
    void creating.run(requestRoom, ({ room, seatProblems }) => seatProblems.length === 0 && onOpen(room.room_id));
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    if (!incomplete) create();
  }
  return (
    <Dialog
      wide
      title={translate("rooms.createRoom")}
      description={translate("rooms.createDescription")}
      onClose={onClose}
      footer={
        <>
          <Button size="large" onClick={onBack}>
            {translate("common.cancel")}
          </Button>
          {!incomplete ? (
            <Button
              type="submit"
              form={formId}
              size="large"
              variant="accent"
              disabled={!isValid}
              busy={creating.isRunning}
            >
              {translate("rooms.createRoom")}
            </Button>
          ) : (
            <Button size="large" variant="accent" onClick={() => onOpen(incomplete.room.room_id)}>
              {translate("rooms.openRoom")}
            </Button>
          )}
        </>
      }
    >
      <form id={formId} className="grid grid-cols-1 gap-5" onSubmit={submit}>
        <Field label={translate("rooms.roomName")} hint={translate("rooms.roomNameHint")}>
          <TextField
            autoFocus
            autoComplete="off"
            autoCapitalize="off"
            icon="#"
            placeholder={translate("rooms.roomNamePlaceholder")}
            maxLength={64}
            aria-invalid={name !== "" && !isValid}
            value={typedName}
            {...normalizingProps(toRoomSlug, setTypedName)}
          />
        </Field>
        <Field label={translate("rooms.topicOptional")}>
          <TextField
            placeholder={translate("rooms.topicPlaceholder")}
            maxLength={TOPIC_LENGTH}
            readOnly={creating.isRunning} // the form closes afterwards, so text that is typed meanwhile would be lost
            value={topic.value}
            onChange={({ target }) => topic.change(target.value)}
          />
        </Field>
        <RoomsBotSelect label={translate("rooms.roomBot")} {...props} onChooseBot={chooseBot} />
        <fieldset>
          <legend className="mb-1.5 font-medium">{translate("rooms.roomKind")}</legend>
          <div className="grid grid-cols-2 gap-2 max-md:grid-cols-1">
            {KINDS.map((kind) => (
              <label
                key={kind.mode}
                className={classNames(
                  "flex cursor-pointer gap-2.5 rounded-lg p-3 transition-colors has-focus-visible:outline-2 has-focus-visible:outline-focus",
                  kind.mode === mode
                    ? "inset-ring-2 inset-ring-accent"
                    : "inset-ring inset-ring-hairline hover:bg-raised",
                )}
              >
                <input
                  type="radio"
                  name={`${formId}-kind`}
                  className="mt-0.75 size-3.5 flex-none accent-accent outline-none"
                  checked={kind.mode === mode}
                  onChange={() => setMode(kind.mode)}
                />
                <span>
                  <span className="block font-medium">{translate(kind.title)}</span>
                  <span className="block text-ink-secondary text-sm">{translate(kind.detail)}</span>
                </span>
              </label>
            ))}
          </div>
        </fieldset>
        <fieldset className="min-w-0">
          <legend className="font-medium">{translate("rooms.memberBots", { count: memberIds.size })}</legend>
          <p className="mt-0.5 mb-1.5 text-ink-secondary text-sm">{translate("rooms.memberBotsHint")}</p>
          <BotChecklist bots={bots} pickedIds={memberIds} onChange={setMemberIds} emptyHint="" />
        </fieldset>
      </form>
      <div ref={problems} className="scroll-mb-5">
        <ErrorLine text={error} />
        {lacking && (
          <div className="pt-4">
            <RoomsOffNotice bots={lacking} actionLabel={translate("rooms.turnOnAndCreate")} onEnabled={create} />
          </div>
        )}
      </div>
    </Dialog>
  );
}

function problemText(problems: CreatedRoom["seatProblems"]): string {
  return problems.map((problem) => translate("rooms.seatFailed", problem)).join(" · ");
}

interface FieldProps {
  readonly label: string;
  readonly hint?: string;
  readonly children: ReactNode;
}

function Field({ label, hint, children }: FieldProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the input is in `children`
    <label className="grid gap-1.5">
      <span className="font-medium">{label}</span>
      {children}
      {hint && <span className="text-ink-secondary text-sm">{hint}</span>}
    </label>
  );
}
