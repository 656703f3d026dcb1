import { Check, FolderInput, Pencil, Pin, PinOff, Trash2 } from "lucide-react";
import { type FormEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import { togglePinnedThread, unpinThread } from "@/lib/phone/pinned-threads";
import { forgetThreadPreview } from "@/lib/phone/thread-previews";
import type { Bot } from "@/lib/records/bot";
import type { Task } from "@/lib/records/task";
import { threadTitle } from "@/lib/threads/thread-title";
import { useDispatch } from "@/store";
import { BottomSheet, Button, ListRow } from "@/ui";
import { FolderEmoji } from "@/ui/folder-emoji";
import { SheetTextField } from "../sheets/sheet-fields";

export interface ThreadSheet {
  readonly kind: "menu" | "rename" | "delete";
  readonly task: Task;
}

export interface ThreadSheetsProps {
  readonly sheet: ThreadSheet;
  readonly bot: Pick<Bot, "id" | "projects">;
  readonly isPinned: boolean;
  readonly onShow: (sheet: ThreadSheet) => void;
  readonly onClose: () => void;
}

/** The menu of a thread in the phone's list, and the sheets that its items open. */
export function ThreadSheets({ sheet: { kind, task }, ...props }: ThreadSheetsProps) {
  if (kind === "menu") return <ThreadMenu task={task} {...props} />;
  const { onClose, bot } = props;
  return kind === "rename" ? (
    <RenameSheet task={task} botId={bot.id} onClose={onClose} />
  ) : (
    <DeleteSheet task={task} botId={bot.id} onClose={onClose} />
  );
}

function ThreadMenu({
  task,
  bot,
  isPinned,
  onShow,
  onClose,
}: Omit<ThreadSheetsProps, "sheet"> & { readonly task: Task }) {
  const { threadId } = task;
  const dispatch = useDispatch();
  return (
    <BottomSheet open title={threadTitle(task)} onClose={onClose}>
      <ListRow
        icon={<Pencil />}
        label={translate("task.renameAria")}
        onClick={() => onShow({ kind: "rename", task })}
      />
      <ListRow
        icon={isPinned ? <PinOff /> : <Pin />}
        label={translate(isPinned ? "phone.unpin" : "phone.pin")}
        active={isPinned}
        onClick={() => {
          haptic();
          togglePinnedThread(threadId);
          onClose();
        }}
      />
      {bot.projects.length > 0 && (
        <>
          <h3 className="flex items-center gap-2 px-3 pt-3 pb-1 font-medium text-ink-secondary text-xs">
            <FolderInput className="size-3.5!" />
            {translate("phone.moveTo")}
          </h3>
          {bot.projects.map(({ id, name, emoji }) => {
            const isHere = task.projectId === id;
            return (
              <ListRow
                key={id}
                icon={<FolderEmoji emoji={emoji} size={20} />}
                label={name}
                active={isHere}
                onClick={() => {
                  dispatch({ type: "updateTask", botId: bot.id, threadId, patch: { projectId: isHere ? null : id } });
                  onClose();
                }}
              >
                {isHere && <Check className="text-accent-text" />}
              </ListRow>
            );
          })}
        </>
      )}
      <hr className="mx-3 my-1 border-hairline" />
      <ListRow
        icon={<Trash2 className="text-danger" />}
        label={<span className="text-danger">{translate("task.deleteAria")}</span>}
        onClick={() => onShow({ kind: "delete", task })}
      />
    </BottomSheet>
  );
}

interface ThreadSheetProps {
  readonly task: Task;
  readonly botId: string;
  readonly onClose: () => void;
}

function RenameSheet({ task: { threadId, title: oldTitle }, botId, onClose }: ThreadSheetProps) {
  const dispatch = useDispatch();
  const [typed, setTyped] = useState(oldTitle);
  function save(event: FormEvent) {
    event.preventDefault();
    const title = typed.trim();
    if (title && title !== oldTitle) dispatch({ type: "renameTask", botId, threadId, title });
    onClose();
  }
  return (
    <BottomSheet open title={translate("task.renameAria")} onClose={onClose}>
      <form className="flex flex-col gap-3 px-3 pb-3" onSubmit={save}>
        <SheetTextField label={translate("task.renameAria")} value={typed} onChange={setTyped} />
        <Button type="submit" size="large" variant="accent">
          {translate("phone.save")}
        </Button>
      </form>
    </BottomSheet>
  );
}

function DeleteSheet({ task, botId, onClose }: ThreadSheetProps) {
  const { threadId } = task;
  const dispatch = useDispatch();
  function remove() {
    dispatch({ type: "deleteTask", botId, threadId });
    unpinThread(threadId);
    forgetThreadPreview(threadId);
    onClose();
  }
  return (
    <BottomSheet open title={translate("task.deleteConfirm")} onClose={onClose}>
      <div className="flex flex-col gap-4 px-3 pb-3">
        <p className="wrap-break-word text-ink-secondary">
          {translate("task.deleteBody", { title: threadTitle(task) })}
        </p>
        <div className="flex justify-end gap-2">
          <Button size="large" onClick={onClose}>
            {translate("phone.cancel")}
          </Button>
          <Button size="large" variant="danger" onClick={remove}>
            {translate("task.deleteAria")}
          </Button>
        </div>
      </div>
    </BottomSheet>
  );
}
