const PLATFORM = /^(?:ORVANE|ZENDREL)_/;

/**
 * Matches names that end like credentials. They are allowed with any prefix, because no program reads its configuration
 * from them.
 */
const CREDENTIAL = /_(?:KEY|TOKEN|SECRET|PASSWORD)$/;

/** Matches variables that determine which code a program runs or which servers it trusts. */
const CONTROLS_PROGRAMS = [
  // The system and its loader
  /^(?:PATH|HOME|SHELL|TMPDIR|IFS|TERMCAP|TERMINFO.*|GCONV_PATH|LOCPATH|NLSPATH|(?:LD|DYLD|XDG)_.*)$/,
  // Shells
  /^(?:PS\d|ENV|BASH.*|PROMPT_COMMAND|SHELLOPTS|CDPATH|FPATH|ZDOTDIR|INPUTRC|HISTFILE|EXINIT|VIMINIT)$/,
  // Programs that are started by other programs, such as git
  /^(?:.*(?:EDITOR|PAGER)|(?:.+_)?(?:BROWSER|ASKPASS|RSH)|RSYNC_CONNECT_PROG|FZF_DEFAULT_.*|RIPGREP_CONFIG_PATH|VISUAL|LESS|LESS(?:OPEN|CLOSE|KEY.*)|SSH_AUTH_SOCK|TAR_OPTIONS)$/,
  /^GIT_(?!(?:USER|USERNAME|(?:AUTHOR|COMMITTER)_(?:NAME|EMAIL))$)/,
  // Interpreters and compilers
  /^(?:NODE_(?:OPTIONS|PATH|REPL_.*|EXTRA_CA_CERTS|TLS_REJECT_UNAUTHORIZED)|PYTHON.*|PERL.*|RUBY(?:OPT|LIB|SHELL))$/,
  /^(?:(?:.+_)?(?:JAVA|MAVEN|GRADLE|SBT|JVM)(?:_TOOL)?_(?:OPTS|OPTIONS|ARGS|HOME)|CLASSPATH|PHPRC|PHP_INI_SCAN_DIR)$/,
  /^(?:LUA_.*|CC|CXX|CPP|AR|AS|LD|MAKE|MAKEFILES|(?:GNU)?MAKEFLAGS|RUST(?:C|FLAGS|UP).*|CARGO_.*)$/,
  /^(?:DOTNET_STARTUP_HOOKS|ERL_.*FLAGS|ELIXIR_ERL_OPTIONS|PYTEST_.*|R_PROFILE.*|CMAKE_.*_LAUNCHER)$/,
  /^GO(?:FLAGS|ENV|ROOT|PATH|PROXY|TOOLCHAIN)$/,
  // Package managers
  /^(?:(?:NPM|YARN|PNPM)_.*|PIP_.*|UV_.*|VIRTUAL_ENV|CONDA_.*|GEM_(?:HOME|PATH)|BUNDLE_.*)$/,
  // Connections
  /^(?:(?:HTTPS?|ALL|FTP|NO)_PROXY|SSL_CERT_(?:FILE|DIR)|.+_CA_BUNDLE|CURL_HOME|WGETRC|OPENSSL_.*)$/,
];

/**
 * Whether secrets must not have this name. A shared secret is passed to the commands in every member's threads. With
 * such a name, one member could control programs that receive another member's personal secrets.
 */
export function isReservedName(name: string): boolean {
  if (PLATFORM.test(name)) return true;
  return !CREDENTIAL.test(name) && CONTROLS_PROGRAMS.some((pattern) => pattern.test(name));
}
