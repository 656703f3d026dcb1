import type { MessageTable } from "../en";

export const engineSetup = {
  "engineSetup.copyCommand": "Copiar comando",
  "engineSetup.copied": "Copiado",
  "engineSetup.copy": "Copiar",
  "engineSetup.opened": "Abierto",
  "engineSetup.terminal": "Terminal",
  "engineSetup.openedHint": "Terminal abierto. Pega el comando y pulsa Intro.",
  "engineSetup.terminalOpened": "Terminal abierto",
  "engineSetup.pasteHint": "Pega el comando y pulsa Intro.",
  "engineSetup.copyOnOpenHint": "El comando se copia cuando se abre el terminal.",
  "engineSetup.commandCopied": "Comando copiado",
  "engineSetup.openUpdate": "Abrir la actualización en el terminal",
  "engineSetup.installing": "Descargando y verificando…",
  "engineSetup.downloadNote": "Descarga de {mb} MB desde Google. Orvane Zoravar la verifica antes de usarla.",
  "engineSetup.startingGoogle": "Iniciando el acceso con Google…",
  "engineSetup.openGoogleAgain": "Abrir otra vez el acceso con Google",
  "engineSetup.signInGoogle": "Acceder con Google",
  "engineSetup.antigravitySlow":
    "Antigravity puede tardar hasta 90 segundos en iniciarse. Tu navegador se abrirá cuando esté listo.",
  "engineSetup.finishedSignIn": "He terminado de iniciar sesión",
  "engineSetup.otherComputer": "¿Inicias sesión desde otro equipo?",
  "engineSetup.otherComputerHint":
    "Cuando Google te lleve a una página que no se puede cargar, pega aquí la URL completa de esa página.",
  "engineSetup.sending": "Enviando…",
  "engineSetup.sendRedirect": "Enviar la redirección al servidor",
  "engineSetup.googleNoLink": "El acceso con Google no devolvió ningún enlace.",
  "engineSetup.signInTitle": "Iniciar sesión en {name}",
  "engineSetup.installTitle": "Instalar {name}",
  "engineSetup.managedSignIn":
    "Cada motor Antigravity tiene su propia cuenta de Google. El acceso seguro se completa en tu navegador.",
  "engineSetup.terminalSignIn":
    "Termina de iniciar sesión en el terminal. Después vuelve a abrir este menú y lo comprobaremos de nuevo.",
  "engineSetup.injectDesc":
    "Instala el agente una vez y podrás usarlo con modelos locales, sin iniciar sesión en la nube.",
  "engineSetup.managedDesc":
    "Orvane Zoravar instala su propio runtime verificado de Antigravity. Es independiente de la app Antigravity y de la CLI agy; instálalo aquí, accede con Google y esta lista de modelos se actualizará desde tu cuenta.",
  "engineSetup.installDesc":
    "Instala una vez la app de línea de comandos. Los modelos aparecerán aquí en cuanto esté lista.",
  "engineSetup.installDescSignIn":
    "Instala una vez la app de línea de comandos. Los modelos aparecerán aquí en cuanto esté lista; puede que después tengas que iniciar sesión.",
  "engineSetup.notReady": "{name} no está listo",
  "engineSetup.noReason": "Este motor no está disponible aquí.",
  "engineSetup.openSignIn": "Abrir el inicio de sesión en el terminal",
  "engineSetup.openInstall": "Abrir la instalación en el terminal",
  "engineSetup.noInstaller":
    "No hay un instalador de una sola línea para esta plataforma. Sigue la guía de configuración de abajo.",
  "engineSetup.serverInstall": "Instalar {name} en este servidor",
  "engineSetup.serverUpdate": "Actualizar {name} en este servidor",
  "engineSetup.serverInstalling": "Instalando en el servidor. Puede tardar un minuto.",
  "engineSetup.serverInstalled": "Instalado. Comprobando el motor.",
  "engineSetup.serverInstallDesc":
    "Orvane Zoravar instala la app de línea de comandos en el equipo donde funciona, con su propio usuario y en su propia carpeta. No hace falta terminal; puede que después tengas que iniciar sesión.",
  "engineSetup.serverUpdateDesc":
    "Orvane Zoravar actualiza la app de línea de comandos en el equipo donde funciona. No hace falta terminal.",
  "engineSetup.preferTerminal": "¿Prefieres un terminal?",
  "engineSetup.needsNode": "Instala antes Node.js. El comando usa {npm}, que viene con él.",
  "engineSetup.viewGuide": "Ver la guía de configuración",
  "engineSetup.device.description":
    "Conecta tu cuenta de ChatGPT con Codex en este servidor. Inicia sesión en tu propio navegador; no hace falta terminal ni compartir la contraseña.",
  "engineSetup.device.start": "Conectar ChatGPT",
  "engineSetup.device.starting": "Obteniendo tu código de acceso…",
  "engineSetup.device.enterCode": "Escribe este código de un solo uso en la página de acceso de OpenAI:",
  "engineSetup.device.copyCode": "Copiar el código de acceso",
  "engineSetup.device.openChatGPT": "Abrir el acceso a ChatGPT",
  "engineSetup.device.waiting": "Esperando a que termines de iniciar sesión…",
  "engineSetup.device.expires": "El código caduca a las {time}",
  "engineSetup.device.security":
    "Escribe solo un código que hayas pedido aquí. Con él, Codex inicia sesión en el servidor y usa los límites de tu cuenta. Tu contraseña se queda en OpenAI; las credenciales se quedan en este servidor.",
  "engineSetup.device.enableHint":
    "Puede que haya que activar el acceso con código de dispositivo en los ajustes de seguridad de ChatGPT, o que deba hacerlo el administrador de tu espacio de trabajo.",
  "engineSetup.device.connected": "ChatGPT conectado. Se están actualizando tus modelos.",
  "engineSetup.device.connectedAccount": "ChatGPT conectado en este servidor",
  "engineSetup.device.signOut": "Cerrar sesión en ChatGPT",
  "engineSetup.device.signingOut": "Cerrando sesión…",
  "engineSetup.device.signOutTitle": "¿Cerrar sesión en ChatGPT en este servidor?",
  "engineSetup.device.signOutHint":
    "Esto quita el inicio de sesión de ChatGPT que Codex guarda en este servidor. Las tareas nuevas de ChatGPT necesitan una cuenta conectada. Detén las tareas de Codex en curso antes de cambiar de cuenta; cerrar sesión no cancela el trabajo ya empezado.",
  "engineSetup.device.signOutAssigned":
    "{count} bot(s) usan esta conexión de Codex. Cerrar sesión no cancela las tareas en curso.",
  "engineSetup.device.cancel": "Cancelar el inicio de sesión",
  "engineSetup.device.cancelling": "Cancelando…",
  "engineSetup.device.cancelled": "Inicio de sesión cancelado. Puedes pedir un código nuevo cuando quieras.",
  "engineSetup.device.expired": "Este código ha caducado. Pide uno nuevo para intentarlo de nuevo.",
  "engineSetup.device.failed":
    "No se pudo completar el inicio de sesión. Inténtalo de nuevo o revisa la instalación de Codex en el servidor.",
  "engineSetup.device.invalidChallenge":
    "Codex no devolvió un enlace y un código de acceso de OpenAI válidos. Cancela e inténtalo de nuevo.",
  "engineSetup.device.flowEnded":
    "Esta sesión de acceso ya no está disponible. Comprueba que este navegador sigue vinculado como propietario y pide un código nuevo.",
  "engineSetup.claude.description":
    "Inicia sesión en Claude Code en este servidor con tu propia suscripción a Claude. Abre la página de acceso de Anthropic en tu navegador, inicia sesión y pega aquí el código que te muestra. Sin terminal y sin compartir la contraseña.",
  "engineSetup.claude.start": "Iniciar sesión en Claude",
  "engineSetup.claude.starting": "Preparando el inicio de sesión…",
  "engineSetup.claude.open": "Abrir la página de acceso de Claude",
  "engineSetup.claude.codeLabel": "Pega el código de esa página",
  "engineSetup.claude.finish": "Terminar el inicio de sesión",
  "engineSetup.claude.finishing": "Comprobándolo con Claude Code…",
  "engineSetup.claude.security":
    "Pega solo un código de un inicio de sesión que hayas empezado aquí. Se entrega una vez a Claude Code en este servidor y nunca se guarda; tu contraseña se queda en Anthropic. Los bots de este servidor comparten los límites de uso de tu suscripción.",
  "engineSetup.claude.connected": "Claude conectado. Se están actualizando tus modelos.",
  "engineSetup.claude.connectedAccount": "Claude conectado en este servidor",
  "engineSetup.claude.invalidChallenge":
    "Claude Code no devolvió un enlace de acceso de Anthropic válido. Cancela e inténtalo de nuevo.",
} satisfies MessageTable;
