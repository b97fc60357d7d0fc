const businessRoles = ['财务', '仓管', '采购', '生产', '销售']
const administrators = ['超级管理员', '管理']

/**
 * Returns the roles that decide on a user's figures. Administrators without a business role get finance,
 * production and sales.
 */
export function dashboardRoles(roleNames = ''): string[] {
  const roles = roleNames.split(',')
  const hasBusinessRole = roles.some((role) => businessRoles.includes(role))
  if (hasBusinessRole || !roles.some((role) => administrators.includes(role))) return roles
  return [...roles, '财务', '生产', '销售']
}

export const hasNoDashboard = (roles: string[]) =>
  !roles.some((role) => businessRoles.includes(role))
