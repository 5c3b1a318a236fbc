export * from './fields'
export { foldToAscii, iOSfoldToAscii } from './foldToAscii'
export {
  all,
  any,
  ascii,
  betweenLength,
  equals,
  integer,
  isEmpty,
  matchField,
  maxLength,
  maxValue,
  minLength,
  minValue,
  monetary,
  nonNegativeNumber,
  number,
  optional,
  pickField,
  regex,
  required,
  text,
} from './generic'
