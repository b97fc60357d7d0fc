import { settingsIfKnown } from '@/utils/QLib/settings'

export interface PasswordRule {
  /** Description for the user, line by line. */
  lines: string[]
  allows: (password: string) => boolean
}

const rules: Record<string, PasswordRule> = {
  1: { lines: ['1,长度不低于6位'], allows: isLong },
  2: {
    lines: ['1,长度不低于6位', '2,必须包含英文字母和数字'],
    allows: (password) => isLong(password) && /^(?=.*[a-z])(?=.*\d)\S+$/i.test(password),
  },
  3: {
    lines: [
      '1,长度不低于6位',
      '2,必须包含英文大小写字母',
      '3,必须包含不少于3位数字',
      '4,必须包含一个或多个特殊字符',
      '可选特殊字符(.*()-[]~%^&)',
    ],
    allows: (password) =>
      isLong(password) &&
      /^[a-z\d.*()\-[\]~%^&]+$/i.test(password) &&
      [/[a-z]/, /[A-Z]/, /(\d.*){3}/, /[^a-z\d]/i].every((part) => part.test(password)),
  },
}

function isLong(password: string) {
  return [...password].length >= 6
}

/** Returns the rule for the company's setting "PwdSecurityLevel"; the first one by default. */
export const passwordRule = (level = ''): PasswordRule => rules[level] ?? rules[1]

/** Returns the strictest rule if the servers refuse to tell the company's, as its passwords suit every company. */
export async function readPasswordRule(): Promise<PasswordRule> {
  const { value: settings } = await settingsIfKnown(['PwdSecurityLevel'])
  if (settings) return passwordRule(settings.PwdSecurityLevel)
  return { ...rules[3], lines: ['未能读取企业的密码规范，请按最高要求设置', ...rules[3].lines] }
}
