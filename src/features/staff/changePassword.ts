import { askText, toast } from '@/screen'
import { submit } from '@/utils/forms/action'
import { passwordRefusal } from '@/utils/QLib/text'
import type { PasswordRule } from './passwordRule'

/**
 * Changes the password of a login. Asks for the old one, then for the new one. If the servers refuse, both stay as
 * they were typed: cancelling the second question leads back to the first.
 */
export async function changePassword(StaffID: number, success: string, rule?: PasswordRule) {
  const OldPwd = await askText({
    title: '提示',
    message: '输入旧的账号密码: ',
    placeholder: '输入未修改的旧密码',
    confirmText: '旧密码输入完成',
    secret: true,
    refuse: (typed) => !typed && '旧密码输入无效',
    save: async (OldPwd) => !!(await askNewPassword({ StaffID, OldPwd }, rule)),
  })
  if (OldPwd) toast.good(success)
}

const askNewPassword = (login: { StaffID: number; OldPwd: string }, rule?: PasswordRule) =>
  askText({
    title: '提示',
    message: ['输入新的账号密码: ', ...(rule?.lines ?? [])].join('\n'),
    placeholder: '输入修改后的新密码',
    confirmText: '输入完成，确认修改',
    secret: true,
    refuse: (typed) =>
      (!typed && '新密码输入无效') ||
      passwordRefusal(typed) ||
      (rule && !rule.allows(typed) && '为了数据安全，请按照规范设置密码'),
    save: (NewPwd) => submit('/api/Store/ModifyStoreStaffAccountPwd', { ...login, NewPwd }),
  })
