/*
 * Callers for the rules, their categories and their content; editing and deleting go through
 * `manager/` paths.
 */
import { request } from './post.ts'

export const reqRulescategories = request('manager/rulescategory/index/')
export const reqEditRulescategory = request('manager/rulescategory/handle/')
export const reqDelRulescategory = request('manager/rulescategory/del/')

export const reqRulesList = request('rules/')
export const reqRulesListEmployee = request('manager/rules/index/')
export const reqRulesView = request('rules/view/')
/**
 * The same function under a second name, not a second call: changing the path of `reqRulesView`
 * changes both.
 */
export const reqRulesViewEmployee = reqRulesView
export const reqFinishRead = request('rules/finish/')
export const reqEditRules = request('manager/rules/handle/')
export const reqDelRule = request('manager/rules/del/')
export const reqSetRulesContent = request('manager/rules/content/')
export const reqDelRulesContent = request('manager/rules/contentdel/')
