import { useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import {
  Banner,
  Button,
  CopyCommandRow,
  FileDropZone,
  InlineRenameField,
  NameEditor,
  SearchField,
  SelectField,
  SettingRow,
  SettingsCard,
  Switch,
  TextArea,
  TextField,
} from "@/ui";
import { type CloudBackend, CloudBackendChooser } from "@/ui/cloud-backend-chooser";
import { Specimen, States } from "./specimen";

export function Fields() {
  const [name, setName] = useState("Ledger");
  const [isOn, setOn] = useState(false);
  const [backend, setBackend] = useState<CloudBackend>("box");
  return (
    <>
      <Specimen name="TextField, SearchField, SelectField, TextArea">
        <TextField label={translate("rename.aria")} defaultValue="Ledger" />
        <TextField label={translate("rename.aria")} defaultValue="Ledger" aria-invalid />
        <TextField label={translate("rename.aria")} defaultValue="Ledger" disabled />
        <SearchField
          label={translate("chat.find")}
          placeholder={translate("chat.find.placeholder")}
          className="w-full max-w-80"
        />
        <SelectField label={translate("composer.effort.title")}>
          <option>{translate("composer.effort.default")}</option>
        </SelectField>
        <TextArea label={translate("chat.editMessage")} rows={3} placeholder={translate("rooms.replyPlaceholder")} />
      </Specimen>
      <Specimen name="CloudBackendChooser">
        <CloudBackendChooser value={backend} vpsSupported onChange={setBackend} />
        <CloudBackendChooser compact value={backend} vpsSupported={false} onChange={setBackend} />
      </Specimen>
      <Specimen name="FileDropZone">
        <FileDropZone accept="*" className="max-w-80" onFile={() => {}}>
          {translate("sidebar.teamLibrary")}
        </FileDropZone>
        <FileDropZone accept="*" className="max-w-80" disabled onFile={() => {}}>
          {translate("sidebar.teamLibrary")}
        </FileDropZone>
      </Specimen>
      <Specimen name="InlineRenameField">
        <States>
          <InlineRenameField value={name} onCommit={setName} className="font-medium" />
          <InlineRenameField value={name} onCommit={setName} showEditButton onActivate={() => {}} />
          <InlineRenameField value="{name}" onCommit={() => {}} showEditButton />
        </States>
      </Specimen>
      <Specimen name="NameEditor">
        <NameEditorSample />
      </Specimen>
      <Specimen name="SettingsCard, SettingRow">
        <div className="grid w-full gap-4">
          <SettingsCard
            title={translate("botProfile.looksAfter")}
            subtitle={translate("botProfile.responsibilitiesDetail")}
          >
            <TextField label={translate("rename.aria")} defaultValue="Mara Lind" className="w-full" />
          </SettingsCard>
          <SettingsCard>
            <SettingRow title={translate("attach.video")} subtitle={translate("attach.videoHint")}>
              <Switch aria-label={translate("attach.video")} checked={isOn} onClick={() => setOn(!isOn)} />
            </SettingRow>
            <SettingRow
              title={translate("composer.effort.title")}
              subtitle={translate("chat.usage.contextNudge")}
              message={translate("rooms.settingsFailed")}
            >
              <Button>{translate("composer.effort.reset")}</Button>
            </SettingRow>
          </SettingsCard>
        </div>
      </Specimen>
      <Specimen name="CopyCommandRow">
        <div className="w-full max-w-100">
          <CopyCommandRow command="npm run export -- --month 2026-03 --currency EUR --folder ~/books/2026" />
        </div>
      </Specimen>
      <Specimen name="Banner">
        <div className="grid w-full max-w-105 gap-2">
          <Banner details="ECONNRESET" onClose={() => {}}>
            {translate("chat.find.failed")}
          </Banner>
          <Banner tone="warning" action={<Button>{translate("chat.retry")}</Button>}>
            {translate("composer.placeholder.approval")}
          </Banner>
          <Banner tone="accent">{translate("chat.verify.staged")}</Banner>
          <Banner tone="success">{translate("attach.downloaded")}</Banner>
        </div>
      </Specimen>
    </>
  );
}

function NameEditorSample() {
  const [name, setName] = useState("March totals");
  const [isEditing, setEditing] = useState(false);
  const opener = useRef<HTMLButtonElement>(null);
  function finish(changed: string | undefined, hadFocus: boolean) {
    setName(changed ?? name);
    setEditing(false);
    if (hadFocus) opener.current?.focus();
  }
  return (
    <States>
      <Button ref={opener} onClick={() => setEditing(true)}>
        NameEditor
      </Button>
      {isEditing ? <NameEditor value={name} onFinish={finish} /> : name}
    </States>
  );
}
