export { Images } from '../../../assets/images'
