/*
 * Asks for the current password and a new one, and saves them from either the header button or the
 * keyboard. Both ways call the same submit function, which finds the form by its shared name, so
 * the form's validation stands between them and save.
 */
import { changePassword } from 'app/actions/profile'
import { required } from 'app/models/forms/validators'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import type { FieldHandle } from 'app/ui/forms/fields'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch } from 'app/ui/hooks/store'
import { AccountScreen } from 'app/ui/screens/shared/AccountScreen'
import { AccountForm, NewPasswordFields, PasswordField } from 'app/ui/screens/shared/accountFields'
import { useRef } from 'react'

const FORM = 'changePassword'

interface ChangePasswordProps {
  onCancel: () => unknown
  onUpdate: () => unknown
}

export function ChangePassword({ onCancel, onUpdate }: ChangePasswordProps) {
  const dispatch = useAppDispatch()
  // Lets the return key in the current password field move the focus to the new password. It is
  // null until the fields are mounted, hence the optional call.
  const newPassword = useRef<FieldHandle>(null)

  const submit = useSubmit(FORM)

  const save = async (values: { oldPassword: string; password: string }) => {
    // A rejected change throws here, so onUpdate runs only after the password has been changed.
    await dispatch(changePassword(values))
    await onUpdate()
  }

  return (
    <AccountScreen
      header={{
        left: cancelButton(onCancel),
        title: 'CHANGE\nPASSWORD',
        right: doneButton('UPDATE', submit),
      }}
    >
      <AccountForm name={FORM} onSubmit={save}>
        <PasswordField
          name="oldPassword"
          placeholder="Current Password"
          returnKeyType="next"
          validate={[required('Current Password is required.')]}
          onSubmitEditing={() => newPassword.current?.focus()}
        />
        <NewPasswordFields ref={newPassword} label="New Password" onSubmitEditing={submit} />
      </AccountForm>
    </AccountScreen>
  )
}
