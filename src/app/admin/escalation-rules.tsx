export { AdminEscalationRulesScreen as default } from '#/features/admin/professionals/AdminEscalationRulesScreen'
