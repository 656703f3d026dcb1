import type { MessageTable } from "../en";

export const onboarding = {
  "onboarding.welcome": "Te damos la bienvenida a {app}",
  "onboarding.intro": "Bots que hacen trabajo de verdad en su propio ordenador. ¿Cómo quieres que te llamen tus bots?",
  "onboarding.name": "Tu nombre",
  "onboarding.continue": "Continuar",
  "onboarding.maybeLater": "Quizá más tarde",
  "onboarding.skip": "Omitir por ahora",
  "onboarding.skipTour": "Omitir el recorrido",
  "onboarding.back": "Atrás",
  "onboarding.progress": "Paso {current} de {total}",
  "onboarding.dialog": "Recorrido de bienvenida",
  "onboarding.profile.error": "No se pudieron guardar tus datos. Inténtalo de nuevo o elige Quizá más tarde.",
  "onboarding.engines.error": "No se pudieron comprobar tus conexiones de IA. Inténtalo de nuevo.",
  "onboarding.engines.title": "Tus motores",
  "onboarding.engines.intro":
    "Los bots funcionan con herramientas de IA instaladas en este ordenador: esto es lo que encontramos.",
  "onboarding.engines.ready": "Listo",
  "onboarding.engines.needsSetup": "Hay que configurarlo",
  "onboarding.engines.readyCount": "Listos: {count}",
  "onboarding.engines.setupCount": "{count} por configurar",
  "onboarding.engines.allReady": "Todo está listo. Tus bots pueden empezar ahora mismo.",
  "onboarding.tour.error": "No se pudo guardar tu progreso. Inténtalo de nuevo u omite el recorrido.",
  "onboarding.tour.progress": "Paso {current} de {total}",
  "onboarding.tour.skip": "Omitir el recorrido",
  "onboarding.tour.finish": "Terminar",
  "onboarding.tour.next": "Siguiente",
  "onboarding.tour.composer":
    "Aquí hablas con tus bots. Escribe lo que quieras y pulsa Intro. Cada chat es un agente de verdad en tu propio ordenador.",
  "onboarding.tour.model":
    "Cada bot tiene su propio cerebro. Esta etiqueta muestra el modelo; haz clic en ella para cambiarlo, incluso en mitad de la conversación.",
  "onboarding.tour.computer":
    "Los bots tienen manos. Este botón abre el panel Ordenador, donde ves trabajar al bot. Vamos a abrirlo.",
  "onboarding.tour.computer-browser":
    "El espacio de trabajo del bot. Aquí cambias entre su escritorio y su propio navegador; en Navegador lee la web y rellena formularios por ti.",
  "onboarding.tour.tools":
    "El menú Herramientas. Detrás de él están Apps conectadas y Automatizaciones. Vamos a abrirlo.",
  "onboarding.tour.apps": "Aplicaciones conectadas. Gmail, Slack, GitHub, Notion y cientos más. Vamos a verlas.",
  "onboarding.tour.apps-panel":
    "El catálogo. Inicia sesión una vez en una aplicación y todos los bots podrán usarla como herramienta. Lo cerramos y seguimos.",
  "onboarding.tour.automations":
    "Automatizaciones. Bots que se ejecutan según una programación o cuando llama un webhook. Vamos a abrirlas.",
  "onboarding.tour.automations-page":
    "Un calendario. Suelta un bot en una hora y se ejecuta solo; el resultado llega a su chat. Siguiente te devuelve al chat.",
  "onboarding.tour.done":
    "Ese era el recorrido, y ya estás de vuelta en el chat. Tu teléfono, el terminal y todo lo demás está en Ajustes. Puedes repetirlo cuando quieras desde Ajustes → General.",
  "onboarding.perms.title": "Permisos",
  "onboarding.perms.intro": "Opcionales, y solo se usan cuando pides la función.",
  "onboarding.perms.mic": "Micrófono y voz",
  "onboarding.perms.micDetail": "Dictado en el cuadro de mensaje, transcrito en tu dispositivo.",
  "onboarding.perms.openSettings": "Abrir Ajustes",
  "onboarding.perms.enable": "Activar",
  "onboarding.reel.next": "Siguiente",
  "onboarding.reel.title": "Lo que pueden hacer tus bots",
  "onboarding.reel.scenes": "Escenas",
  "onboarding.card.custom": "O escribe tu propia respuesta…",
  "onboarding.spot.gotIt": "Entendido",
  "onboarding.spot.composer": "Aquí hablas con tus bots. ⌘K encuentra cualquier bot, sala o mensaje.",
  "onboarding.spot.model":
    "Este bot funciona con el motor que se muestra aquí. Cambia su modelo cuando quieras, incluso en mitad de la conversación.",
  "onboarding.spot.approval":
    "Los comandos de shell y los cambios en archivos llegan como tarjetas así. Permite o deniega. Nada arriesgado se ejecuta sin ti.",
  "onboarding.spot.connector":
    "Cuando un bot necesita una app que no has conectado, te lo pide aquí. Inicia sesión una vez en tu navegador y todos los bots podrán usarla.",
  "onboarding.phone.title": "Tu teléfono",
  "onboarding.phone.intro":
    "Orvane Mobile lleva tus agentes, hilos y aprobaciones a tu teléfono o tableta. Consíguela ahora o más tarde en el menú de la parte inferior de la barra lateral.",
  "onboarding.phone.android": "Android · Google Play",
  "onboarding.phone.ios": "iPhone y iPad · beta de TestFlight",
  "onboarding.phone.continue": "Continuar",
  "onboarding.phone.skip": "Omitir por ahora",
  "onboarding.reel.agents.title": "Cada chat es un agente de verdad",
  "onboarding.reel.agents.body":
    "Cada bot de la barra lateral funciona en tu propio ordenador, con su modelo, su memoria y su personalidad. Habla con ellos como con tus contactos.",
  "onboarding.reel.hands.title": "Tienen manos",
  "onboarding.reel.hands.body":
    "Cada bot puede tener un ordenador, aplicaciones conectadas y una voz. Abre el panel Ordenador y míralo trabajar, o toma el control.",
  "onboarding.reel.apps.title": "Aplicaciones conectadas",
  "onboarding.reel.apps.body":
    "Gmail, Slack, GitHub, Notion y cientos más. Inicia sesión una vez y todos los bots podrán usarlas como herramientas. Si un bot necesita una que no has conectado, te la pide en el chat.",
  "onboarding.reel.channels.title": "Reúne bots en una sala",
  "onboarding.reel.channels.body":
    "Un canal tiene varios bots y a ti. Menciona a uno con @ para elegir quién responde. Mantén separados el trabajo, lo personal y cada proyecto.",
  "onboarding.reel.automations.title": "Prográmalo y olvídate",
  "onboarding.reel.automations.body":
    "Suelta un bot en el calendario y se ejecuta solo. Da a otra aplicación una dirección de webhook y el bot se despierta cuando lo llaman.",
  "onboarding.reel.terminal.title": "También desde el terminal",
  "onboarding.reel.terminal.body":
    "Los mismos bots, hilos y rutinas están en la app web: continúa en cualquier dispositivo.",
  "onboarding.bot.title": "Conoce a tu compañero",
  "onboarding.you.title": "Conocerte mejor",
  "onboarding.learned.title": "Lo que he aprendido",
  "onboarding.bot.intro":
    "Dale un nombre, un color y una cosa que siempre deba tener en cuenta. Todo esto se puede cambiar después en sus ajustes.",
  "onboarding.bot.name": "Nombre del bot",
  "onboarding.bot.color": "Color",
  "onboarding.bot.colorAria": "Color: {color}",
  "onboarding.bot.soul": "Una instrucción permanente",
  "onboarding.bot.soulPlaceholder": "Responde con brevedad y muestra cómo lo has hecho.",
  "onboarding.bot.finish": "Terminar",
  "onboarding.bot.saving": "Guardando…",
  "onboarding.bot.error": "No se pudo guardar el bot. Termina de todos modos y edítalo después en sus ajustes.",
  "onboarding.bot.finishAnyway": "Terminar de todos modos",
  "onboarding.you.intro":
    "{name} quiere saber un poco sobre ti para acertar ya con lo primero que haga. Responde lo que quieras.",
  "onboarding.you.nameLabel": "¿Cómo debe llamarte {name}?",
  "onboarding.you.namePlaceholder": "Tu nombre",
  "onboarding.you.roleLabel": "¿A qué te dedicas?",
  "onboarding.you.rolePlaceholder": "p. ej., llevo una pequeña panadería",
  "onboarding.you.focusLabel": "¿En qué debería ayudarte primero?",
  "onboarding.you.focusAria": "En qué ayudarte primero",
  "onboarding.you.ownPlaceholder": "Otra cosa…",
  "onboarding.you.ownAria": "Otra cosa en la que ayudarte",
  "onboarding.you.addOwn": "Añadirlo",
  "onboarding.you.updatesLabel": "¿Cómo prefieres que te informe?",
  "onboarding.you.updatesAria": "Cómo prefieres que te informe",
  "onboarding.you.updatesShort": "Breve y al grano",
  "onboarding.you.updatesDetailed": "Con todo detalle",
  "onboarding.learned.yourTeammate": "Tu compañero de equipo",
  "onboarding.learned.heard":
    "Esto es lo que he aprendido sobre ti. Tacha lo que haya entendido mal: recordaré lo demás.",
  "onboarding.learned.nothing":
    'No pasa nada: iré aprendiendo sobre la marcha. Puedes hablarme de ti cuando quieras, solo di "recuerda que…"',
  "onboarding.learned.listAria": "Lo que he aprendido",
  "onboarding.learned.forgetAria": "Olvidar: {line}",
  "onboarding.learned.forget": "Olvidar esto",
  "onboarding.learned.saved": "Guardado en las instrucciones de {name}. Cámbialo cuando quieras en su perfil.",
  "onboarding.learned.failed": "No se pudo guardar. Inténtalo de nuevo, o termina y díselo a {name} en el chat.",
  "onboarding.learned.saving": "Guardando…",
  "onboarding.learned.looksRight": "Está bien: vamos allá",
  "onboarding.learned.letsGo": "Vamos allá",
  "onboarding.learned.finishAnyway": "Terminar de todos modos",
} satisfies MessageTable;
