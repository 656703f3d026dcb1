import { expect, test } from "vitest";
import { isReservedName } from "./reserved-names";

test("a name that makes programs run or trust something is refused, an ordinary one is not", () => {
  const reserved =
    "PATH PS4 PROMPT_COMMAND BASH_ENV LD_PRELOAD NODE_OPTIONS PYTHONSTARTUP PYTHONPATH PERL5OPT RUBYOPT GIT_SSH_COMMAND " +
    "GIT_CONFIG_COUNT GIT_EDITOR PAGER EDITOR LESSOPEN SSH_ASKPASS JAVA_TOOL_OPTIONS MAKEFLAGS RUSTC_WRAPPER GOFLAGS " +
    "NPM_CONFIG_SCRIPT_SHELL PIP_INDEX_URL HTTPS_PROXY SSL_CERT_FILE XDG_CONFIG_HOME ORVANE_TOKEN ZENDREL_API_KEY";
  const ordinary =
    "MY_KEY GITHUB_TOKEN GIT_TOKEN GIT_AUTHOR_NAME LD_SDK_KEY PYTHONANYWHERE_TOKEN NPM_TOKEN OPENAI_API_KEY DATABASE_URL " +
    "EDITORIAL_EMAIL HISTORY_URL LESSON_ID GOOGLE_PROJECT AWS_REGION";
  expect(reserved.split(" ").filter((name) => !isReservedName(name))).toEqual([]);
  expect(ordinary.split(" ").filter(isReservedName)).toEqual([]);
});
