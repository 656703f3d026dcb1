import type { MessageTable } from "../en";

export const teamMembers = {
  "teamMembers.role.owner": "Proprietário",
  "teamMembers.role.admin": "Administrador",
  "teamMembers.role.member": "Membro",
  "teamMembers.loading": "Carregando sua equipe…",
  "teamMembers.yourTeam": "Sua equipe",
  "teamMembers.intro":
    "Todos aqui compartilham os bots desta conta do Orvane, incluindo a memória deles e os apps conectados a eles, e a cobrança.",
  "teamMembers.canManage": "Você pode convidar pessoas e mudar funções.",
  "teamMembers.cannotManage": "Sua função é {role}; um proprietário ou administrador gerencia a equipe.",
  "teamMembers.emailAria": "E-mail de quem você quer convidar",
  "teamMembers.roleAria": "Função",
  "teamMembers.invite": "Convidar",
  "teamMembers.members": "Membros · {count}",
  "teamMembers.unknown": "Desconhecido",
  "teamMembers.joined": "Entrou em {date}",
  "teamMembers.memberFallback": "membro",
  "teamMembers.roleFor": "Função de {email}",
  "teamMembers.removeAria": "Remover {email}",
  "teamMembers.removeHint": "Remover da equipe",
  "teamMembers.thisPerson": "esta pessoa",
  "teamMembers.removeConfirm":
    "Remover {email} da equipe? O acesso aos bots da equipe será perdido. As rotinas e os webhooks dessa pessoa são pausados. Os bots não poderão mais usar as contas de apps que essa pessoa conectou.",
  "teamMembers.renewTitle": "Renovar os endereços dos webhooks?",
  "teamMembers.renewBody":
    "Essa pessoa pode conhecer os endereços dos webhooks da equipe. Os novos os substituem na hora, então informe-os em cada integração.",
  "teamMembers.renewConfirm": "Renovar endereços",
  "teamMembers.invited": "Convite enviado · aguardando a entrada",
  "teamMembers.expires": "{role} · expira em {date}",
  "teamMembers.resendHint": "Enviar o convite novamente",
  "teamMembers.resendAria": "Reenviar para {email}",
  "teamMembers.cancelHint": "Cancelar o convite",
  "teamMembers.cancelAria": "Cancelar o convite para {email}",
} satisfies MessageTable;
