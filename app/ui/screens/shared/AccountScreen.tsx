import { Images } from 'app/ui/components/Images'
import { FormScreen, type FormScreenProps } from './FormScreen'

/** The frame of the screens that ask for an e-mail address or a password. */
export const AccountScreen = (props: Omit<FormScreenProps, 'background'>) => (
  <FormScreen {...props} background={Images.LoginBackground} />
)
