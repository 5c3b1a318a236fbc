export { ReviewIssues } from './ReviewIssues'
