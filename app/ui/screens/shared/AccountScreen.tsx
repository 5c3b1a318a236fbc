import { Images } from 'app/ui/components/Images'
import { FormScreen, type FormScreenProps } from './FormScreen'

/** Provides the frame for screens that ask for an email address or a password. */
export const AccountScreen = (props: Omit<FormScreenProps, 'background'>) => (
  <FormScreen {...props} background={Images.LoginBackground} />
)
