import { isDeepEqual } from "@shared/values/deep-equal";
import { Plus, X } from "lucide-react";
import { useId } from "react";
import { z } from "zod";
import {
  type AppConfigForm,
  editableAppConfig,
  mergeVariables,
  splitDomains,
  validateAppConfig,
} from "@/lib/deployments/app-config";
import { type DeployedApp, deployedAppKey } from "@/lib/deployments/deployed-app";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { Banner, Button, Field, IconButton, LoadedView, SideSheet, Switch, TextArea, TextField } from "@/ui";
import { appPath, markConfigSaved } from "./use-deployments";

interface ConfigResponse {
  readonly config: AppConfigForm;
}

const editedConfig = editableAppConfig.omit({ domains: true }).extend({ typedDomains: z.string() });
type EditedConfig = z.infer<typeof editedConfig>;

/** Contains only the fields that the user has changed, because a bot or another person may change the others. */
const configChanges = editedConfig.partial().extend({
  /** The environment variables before the user changed them. */
  envBefore: editedConfig.shape.env.optional(),
});
type ConfigChanges = z.infer<typeof configChanges>;
const NO_CHANGES: ConfigChanges = {};

export interface AppConfigEditorProps {
  readonly app: DeployedApp;
  readonly onClose: () => void;
}

/** Edits the saved configuration of an app. It takes effect with the next deployment. */
export function AppConfigEditor({ app, onClose }: AppConfigEditorProps) {
  const path = `${appPath(app)}/config`;
  const title = translate("deployments.editNamed", { name: app.name || app.slug });
  const resource = useApiResource<ConfigResponse>(path);
  const config = resource.loaded.value?.config;
  const input = useKeptInput(`app config ${deployedAppKey(app)}`, NO_CHANGES, configChanges);
  const changes = input.value;
  const form = config && applyChanges(config, changes);
  const { isRunning: isSaving, error: saveError, run } = useAction({ title });
  const problem = form && validateAppConfig(form);
  const isUnsaved = config !== undefined && !isDeepEqual(form, toEditedConfig(config));

  const saveConfig = () =>
    run(async () => {
      const { config: latest } = await fetchLocalApi<ConfigResponse>(path);
      const { typedDomains, ...edited } = applyChanges(latest, changes);
      const json = { config: { ...latest, ...edited, domains: splitDomains(typedDomains) } };
      const response = await fetchLocalApi<ConfigResponse>(path, { method: "PATCH", json });
      input.change((current) => (current === changes ? undefined : current));
      markConfigSaved(app, response.config.name);
    }, onClose);
  function cancelEditing() {
    input.discard();
    onClose();
  }

  return (
    <SideSheet
      label={title}
      title={title}
      description={translate("deployments.editorHint")}
      closeLabel={translate("deployments.editorClose")}
      isCloseDisabled={isSaving}
      onClose={() => !isSaving && onClose()}
      footer={
        config && (
          <>
            <FooterMessage problem={saveError || problem || undefined} isUnsaved={isUnsaved} />
            <Button size="large" disabled={isSaving} onClick={cancelEditing}>
              {translate("common.cancel")}
            </Button>
            <Button
              size="large"
              variant="accent"
              busy={isSaving}
              disabled={Boolean(problem)}
              onClick={() => void saveConfig()}
            >
              {translate(isSaving ? "team.saving" : "common.save")}
            </Button>
          </>
        )
      }
    >
      <LoadedView of={resource} loading={translate("deployments.editorLoading")}>
        {(loaded) =>
          form && (
            <ConfigFields
              config={loaded.config}
              form={form}
              onChange={(changed) => input.change((current) => ({ ...current, ...changed }))}
            />
          )
        }
      </LoadedView>
    </SideSheet>
  );
}

function toEditedConfig(config: AppConfigForm): EditedConfig {
  return editedConfig.parse({ ...config, typedDomains: config.domains.join("\n") });
}

function applyChanges(config: AppConfigForm, { env, envBefore = [], ...changes }: ConfigChanges): EditedConfig {
  const merged = env ? [...mergeVariables(envBefore, env, config.env)] : config.env;
  return { ...toEditedConfig(config), ...changes, env: merged };
}

interface FooterMessageProps {
  readonly problem: string | undefined;
  /** Changes are kept when the editor closes, so they must not look saved when it opens again. */
  readonly isUnsaved: boolean;
}

function FooterMessage({ problem, isUnsaved }: FooterMessageProps) {
  return problem ? (
    <p role="alert" className="wrap-break-word min-w-40 flex-1 text-danger text-sm">
      {problem}
    </p>
  ) : (
    <p className="min-w-40 flex-1 text-ink-secondary text-sm">
      {isUnsaved && <span className="text-warning">{translate("deployments.unsaved")} </span>}
      {translate("deployments.saveHint")}
    </p>
  );
}

interface ConfigFieldsProps {
  readonly config: AppConfigForm;
  readonly form: EditedConfig;
  readonly onChange: (changes: ConfigChanges) => void;
}

function ConfigFields({ config, form, onChange }: ConfigFieldsProps) {
  const { build, source } = form;
  const { drift, effectiveDomains, slug } = config;
  const enabledId = useId();
  return (
    <div className="flex flex-col gap-5">
      {drift && <Banner tone="warning">{translate("deployments.drift")}</Banner>}
      <Field label={translate("deployments.name")} help={<span className="fact">{slug}</span>}>
        {(id) => <TextField id={id} value={form.name} onChange={({ target }) => onChange({ name: target.value })} />}
      </Field>
      <div className="flex items-center gap-4">
        <div className="min-w-0 flex-1">
          <p className="font-medium">{translate("deployments.enabled")}</p>
          <p id={enabledId} className="text-ink-secondary text-sm">
            {translate("deployments.enabledHint")}
          </p>
        </div>
        <Switch
          aria-label={translate("deployments.enabledLabel")}
          aria-describedby={enabledId}
          checked={form.enabled}
          onClick={() => onChange({ enabled: !form.enabled })}
        />
      </div>
      <Field
        label={translate("deployments.domains")}
        help={
          <>
            {translate("deployments.domainsHint")}
            {effectiveDomains.length > 0 && (
              <span className="block">
                {translate("deployments.serving")} <span className="fact">{effectiveDomains.join(", ")}</span>
              </span>
            )}
          </>
        }
      >
        {(id) => (
          <TextArea
            id={id}
            rows={3}
            resizable
            className="font-mono"
            placeholder={"www.example.com\nexample.com"}
            spellCheck={false}
            value={form.typedDomains}
            onChange={({ target }) => onChange({ typedDomains: target.value })}
          />
        )}
      </Field>
      <Field label={translate("deployments.framework")}>
        {(id) => (
          <TextField
            id={id}
            placeholder={translate("deployments.frameworkHint")}
            value={form.framework}
            onChange={({ target }) => onChange({ framework: target.value })}
          />
        )}
      </Field>
      <div className="grid gap-5 sm:grid-cols-[2fr_1fr] sm:gap-3">
        <Field label={translate("deployments.buildCommand")}>
          {(id) => (
            <CodeField
              id={id}
              placeholder="npm run build"
              value={build.command}
              onType={(command) => onChange({ build: { ...build, command } })}
            />
          )}
        </Field>
        <Field label={translate("deployments.outputFolder")}>
          {(id) => (
            <CodeField
              id={id}
              placeholder="dist"
              value={build.outDir}
              onType={(outDir) => onChange({ build: { ...build, outDir } })}
            />
          )}
        </Field>
      </div>
      <Variables variables={form.env} onChange={(env) => onChange({ env, envBefore: config.env })} />
      <SourceFields source={source} onChange={(changed) => onChange({ source: changed })} />
    </div>
  );
}

type Variable = AppConfigForm["env"][number];

interface VariablesProps {
  readonly variables: readonly Variable[];
  readonly onChange: (variables: Variable[]) => void;
}

function Variables({ variables, onChange }: VariablesProps) {
  const updateFields = (at: number, changes: Partial<Variable>) =>
    onChange(variables.map((variable, index) => (index === at ? { ...variable, ...changes } : variable)));
  return (
    <section aria-labelledby="variables-title" className="flex flex-col gap-2">
      <div className="flex items-center gap-2">
        <h3 id="variables-title" className="flex-1 font-medium">
          {translate("deployments.variables")}
        </h3>
        <Button icon={<Plus />} onClick={() => onChange([...variables, { key: "", value: "" }])}>
          {translate("common.add")}
        </Button>
      </div>
      <p className="text-sm text-warning">{translate("deployments.variablesHint")}</p>
      {variables.length === 0 && <p className="text-ink-secondary">{translate("deployments.variablesNone")}</p>}
      {variables.map(({ key, value }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a variable is identified by its position, while its name is edited
        <div key={index} className="flex items-center gap-2">
          <CodeField
            label={translate("deployments.variableName", { index: index + 1 })}
            placeholder="NAME"
            className="min-w-0 flex-2"
            value={key}
            onType={(typed) => updateFields(index, { key: typed })}
          />
          <CodeField
            label={translate("deployments.variableValue", { index: index + 1 })}
            placeholder={translate("deployments.valuePlaceholder")}
            className="min-w-0 flex-3"
            value={value}
            onType={(typed) => updateFields(index, { value: typed })}
          />
          <IconButton
            icon={<X />}
            label={
              key
                ? translate("deployments.removeNamed", { name: key })
                : translate("deployments.removeVariable", { index: index + 1 })
            }
            onClick={() => onChange(variables.filter((_, other) => other !== index))}
          />
        </div>
      ))}
    </section>
  );
}

interface SourceFieldsProps {
  readonly source: AppConfigForm["source"];
  readonly onChange: (source: AppConfigForm["source"]) => void;
}

function SourceFields({ source, onChange }: SourceFieldsProps) {
  return (
    <section aria-labelledby="source-title" className="flex flex-col gap-2">
      <h3 id="source-title" className="font-medium">
        {translate("deployments.source")}
      </h3>
      {source.type === "git" && (
        <>
          <CodeField
            label={translate("deployments.repository")}
            placeholder={translate("deployments.repositoryHint")}
            value={source.repo}
            onType={(repo) => onChange({ ...source, repo })}
          />
          <CodeField
            label={translate("deployments.branch")}
            placeholder="main"
            value={source.branch}
            onType={(branch) => onChange({ ...source, branch })}
          />
          <CodeField
            label={translate("deployments.folder")}
            placeholder={translate("deployments.folderHint")}
            value={source.rootPath}
            onType={(rootPath) => onChange({ ...source, rootPath })}
          />
        </>
      )}
      <p className="text-ink-secondary text-sm">
        {translate(source.type === "git" ? "deployments.fromGit" : "deployments.fromFolder")}
      </p>
    </section>
  );
}

interface CodeFieldProps {
  readonly id?: string;
  readonly label?: string;
  readonly placeholder: string;
  readonly className?: string;
  readonly value: string;
  readonly onType: (typed: string) => void;
}

/** A text field for names, commands and paths, with text correction turned off. */
function CodeField({ onType, className = "", ...fieldProps }: CodeFieldProps) {
  return (
    <TextField
      className={`font-mono ${className}`}
      autoCapitalize="off"
      autoCorrect="off"
      spellCheck={false}
      onChange={({ target }) => onType(target.value)}
      {...fieldProps}
    />
  );
}
