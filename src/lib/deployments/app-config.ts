import { z } from "zod";
import { translate } from "@/lib/language/translate";

const variable = z.object({ key: z.string(), value: z.string() });

/**
 * The editable fields of an app's configuration, with the checks that they must pass before saving. The other fields
 * are read-only.
 */
export const editableAppConfig = z.object({
  name: z.string(),
  enabled: z.boolean(),
  /** The app's web framework; empty if the platform detects it. */
  framework: z.string(),
  domains: z.array(z.string()),
  build: z.object({ command: z.string(), outDir: z.string() }),
  env: z.array(variable),
  source: z.discriminatedUnion("type", [
    z.object({ type: z.literal("git"), repo: z.string(), branch: z.string(), rootPath: z.string() }),
    /** The source is a folder that was uploaded from a bot's workspace. */
    z.object({ type: z.literal("tar") }),
  ]),
});

/** The saved configuration of a deployed app, as its editor form shows it. */
export interface AppConfigForm extends z.infer<typeof editableAppConfig> {
  readonly slug: string;
  /** Whether the saved configuration differs from the one that the live version was built from. */
  readonly drift: boolean;
  /** The domains that the live version serves. */
  readonly effectiveDomains: readonly string[];
}

/** The platform's form of a configuration. Without `source`, the platform keeps the uploaded folder. */
export interface CloudAppConfig {
  readonly name: string;
  readonly enabled: boolean;
  readonly framework: string | null;
  readonly domains: readonly string[];
  readonly build: { readonly command: string | null; readonly out_dir: string | null } | null;
  readonly env: Readonly<Record<string, string>>;
  readonly source?: {
    readonly type: "git";
    readonly repo: string | null;
    readonly branch: string | null;
    readonly root_path: string | null;
  };
}

type Variables = readonly z.infer<typeof variable>[];

const ENV_NAME_PATTERN = /^[A-Za-z_][A-Za-z0-9_]*$/;

const text = z.string().catch("");
const texts = z
  .array(z.unknown())
  .catch([])
  .transform((list) => list.filter((entry) => typeof entry === "string"));
const fields = z.record(z.string(), z.unknown()).catch({});

const cloudApp = z.object({
  slug: text,
  name: text,
  enabled: z.unknown().optional(),
  framework: text,
  domains: texts,
  effective_domains: texts,
  build: fields,
  env: fields,
  source: fields,
  drift: z.unknown().optional(),
});

/** Reads the platform's record of an app. Missing and malformed fields become empty. */
export function normalizeAppConfig(app: unknown): AppConfigForm {
  const { build, env, source, effective_domains, enabled, drift, ...same } = cloudApp.parse(fields.parse(app));
  return {
    ...same,
    enabled: enabled !== false,
    build: { command: text.parse(build.command), outDir: text.parse(build.out_dir ?? build.outDir) },
    env: Object.entries(env).map(([key, value]) => ({ key, value: textOfVariable(value) })),
    source:
      source.type === "git"
        ? {
            type: "git",
            repo: text.parse(source.repo),
            branch: text.parse(source.branch),
            rootPath: text.parse(source.root_path ?? source.rootPath),
          }
        : { type: "tar" },
    drift: drift === true,
    effectiveDomains: effective_domains,
  };
}

export function isAppConfig(value: unknown): value is AppConfigForm {
  return editableAppConfig.safeParse(value).success;
}

/**
 * Validates the form. Returns the first problem as a user-facing message, or null if the configuration can be saved.
 */
export function validateAppConfig({ name, env }: Pick<AppConfigForm, "name" | "env">): string | null {
  if (!name.trim()) return translate("deployments.nameMissing");
  const known = new Set<string>();
  for (const { key } of env) {
    const variableName = key.trim();
    if (!variableName) return translate("deployments.variableNameMissing");
    if (!ENV_NAME_PATTERN.test(variableName)) {
      return translate("deployments.variableNameInvalid", { name: variableName });
    }
    if (known.has(variableName)) return translate("deployments.variableTwice", { name: variableName });
    known.add(variableName);
  }
  return null;
}

export function appConfigToCloud({ build, source, ...form }: AppConfigForm): CloudAppConfig {
  const [command, outDir] = [textOrNull(build.command), textOrNull(build.outDir)];
  return {
    name: form.name.trim(),
    enabled: form.enabled,
    framework: textOrNull(form.framework),
    domains: form.domains.map((domain) => domain.trim()).filter(Boolean),
    build: command || outDir ? { command, out_dir: outDir } : null,
    env: Object.fromEntries(form.env.map(({ key, value }) => [key.trim(), value])),
    ...(source.type === "git" && {
      source: {
        type: "git",
        repo: textOrNull(source.repo),
        branch: textOrNull(source.branch),
        root_path: textOrNull(source.rootPath),
      },
    }),
  };
}

/**
 * Applies the user's changes of environment variables to the latest ones, which a bot or another person may have
 * changed since the user saw `before`.
 */
export function mergeVariables(before: Variables, edited: Variables, latest: Variables): Variables {
  const valueIn = (variables: Variables, name: string) => variables.find(({ key }) => key === name)?.value;
  const merged = edited.flatMap((variable) => {
    if (valueIn(before, variable.key) !== variable.value) return variable;
    const value = valueIn(latest, variable.key);
    return value === undefined ? [] : { ...variable, value };
  });
  const seen = new Set([...before, ...edited].map(({ key }) => key.trim()));
  return [...merged, ...latest.filter(({ key }) => !seen.has(key))];
}

/** Splits the domains that the user typed at line breaks and commas. */
export function splitDomains(typed: string): string[] {
  const domains = typed.split(/[\r\n,]/).map((domain) => domain.trim());
  return [...new Set(domains.filter(Boolean))];
}

/** Converts the value of an environment variable to text. The platform's records may contain numbers and booleans. */
function textOfVariable(value: unknown): string {
  return typeof value === "number" || typeof value === "boolean" ? String(value) : text.parse(value);
}

function textOrNull(typed: string): string | null {
  return typed.trim() || null;
}
